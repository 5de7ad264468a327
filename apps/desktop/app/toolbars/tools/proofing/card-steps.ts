// The card of a check, and what each choice makes of it. Every step answers the card that is shown next and the one command
// that puts the page into the same state.
import {
  type ProofFixes,
  type ProofIssue,
  type ProofMarks,
  proofIssueId,
} from '#shared/documents/tool-commands.ts';
import type { ProofChoice } from '#shared/frame/doc-ui-message.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { placeAlone, placeOfWords } from '#shared/text/standing-words.ts';

export interface ProofBlock {
  key: string;
  text: string;
}

/** The words that a check is about. */
export interface ProofText {
  blocks: readonly ProofBlock[];
  lang: string;
}

export type ProofCard =
  /** The text has not been sent yet. `auto`: it would be, whenever something was typed. */
  | ({ kind: 'consent'; auto: boolean } & ProofText)
  | { kind: 'checking' }
  | ProofList
  | { kind: 'done'; fixed: number }
  | ({ kind: 'error'; message: string } & ProofText);

export interface ProofList {
  kind: 'list';
  /** Those that are still open. */
  issues: readonly ProofIssue[];
  /** The one that is shown. */
  at: number;
  fixed: number;
}

export interface ProofStep {
  card: ProofCard;
  command: ToolbarAction;
}

/** Goes on to the issue that has moved up to `at`, or to the last one; without any, the check is done. */
export function step(
  issues: readonly ProofIssue[],
  at: number,
  fixed: number,
  apply: readonly ProofIssue[] = [],
  caret = false,
): ProofStep {
  const next = Math.min(at, issues.length - 1);
  const marks = { issues: [...issues], current: issues[next] ?? null };
  return {
    card: issues.length ? { kind: 'list', issues, at: next, fixed } : { kind: 'done', fixed },
    command: apply.length ? applyCommand({ ...marks, apply: [...apply], caret }) : markCommand(marks),
  };
}

export function markCommand(marks: ProofMarks): ToolbarAction {
  return { command: 'docProofMark', value: JSON.stringify(marks) };
}

export function applyCommand(fixes: ProofFixes): ToolbarAction {
  return { command: 'docProofApply', value: JSON.stringify(fixes) };
}

/** What is still open once a person has dealt with an issue. */
export function without(
  issues: readonly ProofIssue[],
  issue: ProofIssue,
  choice: ProofChoice,
): readonly ProofIssue[] {
  if (choice === 'openCheck') return issues;
  return choice === 'ignoreAll' || choice === 'addWord'
    ? issues.filter(({ original }) => original !== issue.original)
    : issues.filter((each) => proofIssueId(each) !== proofIssueId(issue));
}

/** The words once an issue is mended: in the first place where its block holds it, as the page does it. */
export function mended(
  blocks: readonly ProofBlock[],
  { key, original, suggestion = '' }: ProofIssue,
): ProofBlock[] {
  return blocks.map((block) =>
    block.key === key ? { key, text: replaced(block.text, original, suggestion) } : block,
  );
}

function replaced(text: string, original: string, suggestion: string): string {
  const at = placeOfWords(text, original);
  return at < 0 ? text : text.slice(0, at) + suggestion + text.slice(at + original.length);
}

/** Whether the block has the same mistake in another place. What a suggestion says again is none, nor is a part of a word where the mistake was a whole one. */
export function isLeft(
  blocks: readonly ProofBlock[],
  { key, original, suggestion = '', isPart }: ProofIssue,
): boolean {
  const place = isPart ? placeOfWords : placeAlone;
  return (
    place(suggestion, original) < 0 &&
    blocks.some((block) => block.key === key && place(block.text, original) >= 0)
  );
}

/**
 * The same issues by the keys that their blocks have now. A block is known again by its text, or, when that has changed, by
 * the words that are wrong in it.
 */
export function followBlocks(
  issues: readonly ProofIssue[],
  before: readonly ProofBlock[],
  after: readonly ProofBlock[],
): ProofIssue[] {
  if (before === after) return [...issues];
  const left = [...after];
  const keys = new Map<string, string>();
  const find = (old: ProofBlock, isIt: (block: ProofBlock) => boolean) => {
    const at = left.findIndex(isIt);
    if (at >= 0) keys.set(old.key, left.splice(at, 1)[0]!.key);
  };
  for (const old of before) find(old, ({ text }) => text === old.text);
  const wrong = Map.groupBy(issues, ({ key }) => key);
  for (const old of before) {
    const words = wrong.get(old.key);
    if (words && !keys.has(old.key))
      find(old, ({ text }) => words.some(({ original }) => text.includes(original)));
  }
  return issues.flatMap((issue) => {
    const key = keys.get(issue.key);
    return key ? [{ ...issue, key }] : [];
  });
}
