#include "words.h"

#include <ctype.h>

size_t count_words(const char *text) {
  size_t count = 0;
  int in_word = 0;
  for (; *text; text++) {
    int is_letter = !isspace((unsigned char)*text);
    if (is_letter && !in_word) count++;
    in_word = is_letter;
  }
  return count;
}
