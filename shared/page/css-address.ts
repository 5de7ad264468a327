// Addresses in styles. Pages come from anywhere, and a pattern that goes back over blanks or letters again and again can hold a
// window for minutes: this one reads each sign a few times at most.

/** Each `url(…)`: its quotes, and the address between them. What browsers take for none, such as one that never ends, isn't found. */
export const CSS_ADDRESS =
  /url\(\s*(["']?)((?<=")[^"\\\n]*(?:\\.[^"\\\n]*)*|(?<=')[^'\\\n]*(?:\\.[^'\\\n]*)*|(?<!["'])[^\s"'()]+)\1\s*\)/gi;
