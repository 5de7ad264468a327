/**
 * How a person likes to write in documents. The shell keeps these switches on the device and sends them to the
 * document frame on "doc:typing-prefs"; both sides start from the same defaults.
 */
export interface DocTypingPrefs {
  /** The program's own proofing checks the text as it is typed. Off by default: it sends text to the AI. */
  spellcheck: boolean;
  ruler: boolean;
  liveWordCount: boolean;
  /** Linked values look linked. */
  linkedLook: boolean;
  /** Straight quotes become typographic ones. */
  smartQuotes: boolean;
  /** Two hyphens become a dash, three full stops an ellipsis, "(c)" a sign. */
  smartSymbols: boolean;
  /** Web and mail addresses become links once a space follows them. */
  autoLinks: boolean;
  capitaliseSentences: boolean;
}

export const DEFAULT_TYPING_PREFS: Readonly<DocTypingPrefs> = {
  spellcheck: false,
  ruler: false,
  liveWordCount: false,
  linkedLook: true,
  smartQuotes: true,
  smartSymbols: true,
  autoLinks: true,
  capitaliseSentences: false,
};
