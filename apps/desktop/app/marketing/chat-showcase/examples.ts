// What the chat of the public home is asked for.

export interface ShowcaseExample {
  /** Names its texts and its page. */
  key: 'signup' | 'quiz';
  hasFile: boolean;
}

export const SHOWCASE_EXAMPLES: readonly ShowcaseExample[] = [
  { key: 'signup', hasFile: false },
  { key: 'quiz', hasFile: true },
];
