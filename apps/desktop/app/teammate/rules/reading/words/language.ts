// What the reader of rules must know of a language. All patterns are for folded text with straight apostrophes.

export interface RuleLanguage {
  /** Sending that waits for nobody: "without asking". After a negation it holds. */
  freed: RegExp;
  /** The owner isn't to be asked: "don't ask me". */
  unasked: RegExp;
  /** The owner is to be asked. */
  asks: RegExp;
  refuses: RegExp;
  negates: RegExp;
  /** A negation in these negates no sending: "… as long as I'm not there". All of them are limits, too. */
  conditions: RegExp;
  /** Leave that was given for good, and what goes by itself. */
  always: RegExp;
  /** "Hold everything else": so it is without a rule. */
  rest: RegExp;
  /** Of something else than what was said before: "not contracts", "never payslips". */
  butNot: RegExp;
  butNever: RegExp;

  /** The person speaks of what they get, or can't have. */
  toMe: RegExp;
  /** Words right before whoever gets something, and words that say the name isn't such a one. */
  leads: ReadonlySet<string>;
  misleads: ReadonlySet<string>;
  /** All up to whoever something is shared with, or who asks for it. "A contract with Ben" is shared with nobody. */
  leadsUpTo: RegExp;
  /** Two words that tell a time, though the second may be a name: "ngày mai" is tomorrow. */
  times: RegExp;
  /** Words that belong to the name behind them. */
  articles: ReadonlySet<string>;
  /** Words behind which somebody is spoken of who may do something. */
  openers: ReadonlySet<string>;
  /** Of these, a stranger's name may follow, or a word for the files. */
  gives: ReadonlySet<string>;
  /** Words before a receiver where there is no other. */
  maybeLeads: ReadonlySet<string>;
  /** Words right behind somebody who may do something. */
  acts: ReadonlySet<string>;
  /** All that stands between two names that belong together. */
  joins: RegExp;
  you: RegExp;
  /** Somebody who was named before. */
  they: RegExp;
  team: RegExp;
  anyone: RegExp;
  /** Not everyone: which one isn't said. */
  someone: RegExp;
  /** Behind "everyone": only some of them. */
  narrows: RegExp;
  firms: RegExp;
  /** Somebody by what they are to the person: "my accountant". */
  role: RegExp;
  subject: RegExp;
  to: RegExp;
  notAName: RegExp;
  /** People are called by the shortest words: "Thu", "Dung", "Bảo". */
  namesAreWords: boolean;
  /** Right behind the first word of a statement: it is whoever gets something, unless it is one of `nobody`. */
  subjects: RegExp;
  nobody: ReadonlySet<string>;

  /** Words that tell nothing of the files. */
  plain: ReadonlySet<string>;
  /** Those of them that do tell something where files are given away: there, a word too few sends too much. */
  narrowsGiven: ReadonlySet<string>;
  everything: RegExp;
  /** How a remark begins that says why, and not which files. */
  remarks: RegExp;
  /** Behind "everything", words right before what it is about. */
  tells: ReadonlySet<string>;
  /** Behind "everything" and a name: it is all that this person asks for. */
  wants: ReadonlySet<string>;
  /** Between two things. */
  joint: RegExp;
  /** Words right before a place, or before what somebody does with the files. */
  inside: ReadonlySet<string>;
  /** Words right before or behind a folder's name. */
  sources: ReadonlySet<string>;
  folder: RegExp;
  /** A word as it stands in titles, too. */
  singular(words: string): string;
  /** One certain thing, not all of its kind. */
  oneThing: RegExp;
  /** So many files a day; the number is the first group that matched. */
  cap: RegExp;
  /** From one on. */
  numbers: readonly string[];
  /** What no list of a rule can hold, such as a time or an exception. */
  limits: RegExp;
  /** "Invoices, but only PDFs": what follows narrows what was named before. */
  narrowing: RegExp;
  /** "Anything but invoices": what isn't meant. */
  exceptions: RegExp;
  /** Speaks of a time or a number, and limits nothing: "from now on", "W-9". */
  harmless: RegExp;

  /** Where one statement ends and the next may begin. */
  breaks: RegExp;
  /** "When Ben asks for invoices, …" goes on behind its comma. */
  leadsOn: RegExp;
  /** The end of "ask me before Ben", where "and Anna get invoices" belongs to it. */
  hangs: RegExp;
  /** How a statement begins. */
  begins: RegExp;
  /** "… to Ben": behind a break, another one needs no verb. */
  toSomebody: RegExp;
  /** Says that files go without asking. */
  freeing: string;

  dismisses: RegExp;
  /** Asks what is so, or looks for a file: whatever rule stands in it, none is made. */
  wonders: RegExp;
  /** Tells what somebody did, does or wants: "Ben got the invoice without asking". */
  reports: RegExp;
  /** A file is wanted now. */
  nowAsk: RegExp;
  nounStart: RegExp;
  /** Speaks of a certain file, and of what stands in it. */
  fileFrame: RegExp;
}

/** A pattern of whole words. */
export function wordsRe(alternatives: string, flags = ''): RegExp {
  return new RegExp(`(?<![a-z0-9'])(?:${alternatives})(?![a-z0-9'])`, flags);
}

export function wordSet(words: string): ReadonlySet<string> {
  return new Set(words.split(/\s+/).filter(Boolean));
}
