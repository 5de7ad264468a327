// What a person doesn't want to be told again: single issues and words of a document as long as the window is open, and the words
// of their own dictionary for good.
import { type ProofIssue, proofIssueId } from '#shared/documents/tool-commands.ts';
import type { ProofChoice } from '#shared/frame/doc-ui-message.ts';
import { deviceStorage, storedTexts } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';

export const DICT_KEY = 'lx.docDictionary';

export interface IgnoredWords {
  remember(choice: ProofChoice, issue: ProofIssue): void;
  /** Without what was ignored; an issue that was found twice comes once. */
  wanted(issues: readonly ProofIssue[]): ProofIssue[];
  /** The document has another path. */
  movedTo(path: string): void;
}

/** By the document's path: issue ids, and "*|" before words that are ignored everywhere in it. */
const ignoredIn = new Map<string, Set<string>>();

export function ignoredWords(path: string): IgnoredWords {
  let place = path;
  const ignored = ignoredIn.get(path) ?? new Set<string>();
  ignoredIn.set(path, ignored);
  return {
    movedTo(now) {
      if (now === place) return;
      ignoredIn.delete(place);
      ignoredIn.set(now, ignored);
      place = now;
    },
    remember(choice, issue) {
      if (choice === 'ignore') ignored.add(proofIssueId(issue));
      else if (choice === 'ignoreAll') ignored.add(`*|${issue.original}`);
      else if (choice === 'addWord') addToDictionary(issue.original);
    },
    wanted(issues) {
      const own = new Set(storedTexts(DICT_KEY).map(folded));
      const byId = new Map(issues.map((issue) => [proofIssueId(issue), issue]));
      return [...byId]
        .filter(
          ([id, { original }]) =>
            !ignored.has(id) && !ignored.has(`*|${original}`) && !own.has(folded(original)),
        )
        .map(([, issue]) => issue);
    },
  };
}

const log = createLogger('DocProofread');

function addToDictionary(word: string): void {
  const words = storedTexts(DICT_KEY);
  if (words.some((known) => folded(known) === folded(word))) return;
  try {
    deviceStorage()?.setItem(DICT_KEY, JSON.stringify([...words, word]));
  } catch {
    log.warn('[doc-proofread] dictionary not saved');
  }
}

function folded(word: string): string {
  return word.trim().toLocaleLowerCase();
}
