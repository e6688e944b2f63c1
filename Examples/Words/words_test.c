#include "words.h"

#include <stdio.h>

static int failures;

static void check(const char *text, size_t expected) {
  size_t count = count_words(text);
  if (count == expected) return;
  printf("\"%s\" has %zu words, not %zu\n", text, expected, count);
  failures++;
}

int main(void) {
  check("", 0);
  check(" ", 0);
  check("one", 1);
  check("  two\n words ", 2);
  if (failures == 0) puts("All words are counted.");
  return failures != 0;
}
