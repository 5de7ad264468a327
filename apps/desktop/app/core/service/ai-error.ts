// Sorts the failure of an AI request into a kind, says it in the person's words, and knows what may mend it.
import { translateStandalone } from '../words/translate.ts';
import { classifyNetworkError, errText, statusOf } from './network-error.ts';

export type AiErrorKind = keyof typeof FIXES;

export interface AiErrorClass {
  kind: AiErrorKind;
  message: string;
  messageKey: string;
}

/** The failure may be an error, a refusal of the service or the text of a stream's error line. */
export function classifyAiError(failure: unknown): AiErrorClass {
  const kind = kindOf(failure);
  const messageKey = `aiError.${kind}`;
  return { kind, message: translateStandalone(messageKey), messageKey };
}

/** "again": the same request may succeed. "reword": only another one can. Null: neither helps. */
export function aiErrorFix(kind: string): 'again' | 'reword' | null {
  return Object.hasOwn(FIXES, kind) ? FIXES[kind as AiErrorKind] : null;
}

const FIXES = {
  network: 'again',
  busy: 'again',
  parse: 'again',
  unknown: 'again',
  tooLong: 'reword',
  declined: 'reword',
  quota: null,
  signin: null,
  forbidden: null,
} as const;

/** What the failure says comes before its status: a used-up allowance arrives as 429 or 403, too. */
const SAID: [AiErrorKind, RegExp][] = [
  ['quota', /quota|credits?\b|billing|(?:usage|daily|monthly|page)[ _]limit/i],
  ['tooLong', /context[ _](?:length|window)|too (?:long|large)(?! to answer)|max(?:imum)?[ _]tokens/i],
  ['declined', /content[ _](?:policy|filter)|safety|moderation/i],
  ['busy', /overloaded|rate[ _]limit|too many requests/i],
];

const BY_STATUS: Record<number, AiErrorKind> = {
  401: 'signin',
  402: 'quota',
  403: 'forbidden',
  413: 'tooLong',
  429: 'busy',
  503: 'busy',
  529: 'busy',
};

function kindOf(failure: unknown): AiErrorKind {
  const text = errText(failure, '');
  const kind = SAID.find(([, words]) => words.test(text))?.[0] ?? BY_STATUS[statusOf(failure) ?? 0];
  if (kind) return kind;
  if (classifyNetworkError(failure).transient) return 'network';
  // What the window says of it is in the person's language.
  const isUnreadable = Object(failure).code === 'NOT_JSON' || /\bparse|could not be read/i.test(text);
  return failure instanceof SyntaxError || isUnreadable ? 'parse' : 'unknown';
}
