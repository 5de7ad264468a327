// The last letters of what is being typed are still in the page's frame. Whoever takes the page away, or the right to write in
// it, asks for them first.
import { pause } from '../../../core/pause.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { type LivePage, livePage } from '../live-page.ts';
import { holdWrites } from './write-page.ts';

/** A busy frame gets so much time for its last words: in a long table, they take a while to tell. */
export const LAST_WORDS_TAKE_MS = 3000;
/** The next letter of a word comes sooner. */
const WORD_ENDS_MS = 200;

/**
 * For a page that the person has lost, or may only read from now on. Its last words come in, to be kept in a draft, and nothing is
 * written to its file before `change` is done. They may have left the page by themselves by then.
 */
export async function afterLastWords<T>(page: LivePage | null, change: () => T): Promise<Awaited<T>> {
  if (!page || !editorFrame()?.isReady) return await change();
  const release = holdWrites(page);
  try {
    await takeLastWords(page);
    return await change();
  } finally {
    release(livePage() === page);
  }
}

/** Nobody sees it coming: what they type until they look up is theirs, too. */
async function takeLastWords(page: LivePage): Promise<void> {
  const until = Date.now() + LAST_WORDS_TAKE_MS;
  for (;;) {
    const { edition } = page;
    if (!(await flushEditorWriting(toEditorFrame, LAST_WORDS_TAKE_MS))) return page.takeTyped();
    if (page.edition === edition || livePage() !== page || Date.now() >= until) return;
    await pause(WORD_ENDS_MS);
  }
}
