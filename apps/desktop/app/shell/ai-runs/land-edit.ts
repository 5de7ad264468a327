// Writes what an AI has made of a page into the file. People may have gone on writing since the AI read it: their
// words and its changes are brought together, and where these don't go together, the file stays as the people have it.
import { loadSheetMerging, mergePages } from '#shared/page/merging/merge-pages.ts';
import type { WriteAnswer } from '#shared/shell/desktop-bridge.ts';
import { classifyAiError } from '../../core/service/ai-error.ts';
import { failureOf, type RunFailure } from '../../create/ai-stream/hear-reply.ts';
import { draftMeaningfullyDiffers } from '../../drive/files/drafts/draft-difference.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

/**
 * Each round follows a save that came between reading the file and writing it. While somebody else types in a shared page, and the
 * line is slow, that is nearly each of them: it takes a pause of theirs.
 */
const MOST_ROUNDS = 30;

/** The file with all that the person has typed in it; null when that can't be had. */
export async function readWholePage(filePath: string): Promise<{ text: string; revision?: string } | null> {
  if (!(await flushPendingSave({ of: filePath }))) return null;
  const answer = await window.veskarune.readFile(filePath).catch(() => null);
  if (!answer?.success || typeof answer.content !== 'string') return null;
  return { text: answer.content, revision: answer.revision };
}

export interface LandingFailure extends RunFailure {
  /** People have changed the same words: this edit doesn't fit any more, and only another one can. */
  isOutdated?: boolean;
}

/** `base` is the page as the AI read it. Null when the edit is in the file; `landed` then hears what it held right before, and holds now. */
export async function landEdit(
  filePath: string,
  base: string,
  edited: string,
  landed?: (before: string, after: string) => void,
): Promise<LandingFailure | null> {
  await loadSheetMerging(base);
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const file = await readWholePage(filePath);
    if (!file) return failureOf('network', 'aiStatus.readFileFailed');
    const before = withLineFeeds(file.text);
    const merged = mergePages(withLineFeeds(base), before, edited);
    if (merged === null) break;
    const answer = await window.veskarune.writeFile(filePath, merged, file.revision, true).catch(() => null);
    if (answer?.success) {
      landed?.(before, merged);
      return null;
    }
    if (answer?.status !== 409) return classifyAiError(answer ?? { status: 0 });
  }
  return { ...failureOf('unknown', 'aiStatus.changedMeanwhile'), isOutdated: true };
}

/**
 * Writes a page that an AI has made over what it wrote there on the way, `written`. What somebody else has written in it
 * since goes along. Where it doesn't fit, it stays among the versions: the new page must not be lost.
 */
export async function landMadePage(filePath: string, written: string, made: string): Promise<WriteAnswer> {
  await loadSheetMerging(made);
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const file = await readWholePage(filePath);
    if (!file) break;
    const isTouched = draftMeaningfullyDiffers(file.text, written);
    const merged = isTouched ? mergePages(withLineFeeds(written), withLineFeeds(file.text), made) : made;
    const answer = await window.veskarune.writeFile(filePath, merged ?? made, file.revision, isTouched);
    if (answer.status !== 409) return answer;
  }
  return window.veskarune.writeFile(filePath, made, undefined, true);
}

/** As a patched page has them. */
function withLineFeeds(text: string): string {
  return text.replaceAll('\r\n', '\n');
}
