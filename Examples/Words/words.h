#pragma once

#include <stddef.h>

/* How many words there are in a text, with blanks and line breaks between them. */
size_t count_words(const char *text);
