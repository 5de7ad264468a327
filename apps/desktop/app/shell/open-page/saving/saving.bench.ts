// What someone who types in a page of 2 MB costs the shell: its copy of the page, and the draft that follows.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { draftsStored, loadDrafts } from '../../../drive/files/drafts/page-draft.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { installPageEdits, openPageCopy } from '../changes/page-copy.ts';
import { setLivePage } from '../live-page.ts';
import { cancelAutosave, draftNow, waitAfterDraft } from './autosave.ts';

/**
 * A paragraph takes about 175 characters with its tags, so ten thousand of them make some 1.75
 * million.
 */
const PARAGRAPHS = 10_000;
const KEYS = 200;
/** Someone who types ten letters a second. */
const MS_A_KEY = 100;

export const measures = [
  {
    name: 'a keystroke in a 2 MB page, all that it costs the shell, against the same key in a plain editable page, ms',
    async run() {
      const html = longPage();
      await loadDrafts();
      const file = { opening: 1, openedAt: 0, filePath: 'ws/long.html', fileName: 'long.html', content: html };
      const rights = { isDirty: false, permissions: {}, effectiveRole: null, isSystemGenerated: false };
      setLivePage(openPageCopy({ ...file, ...rights }, null));
      const end = installPageEdits();
      await new Promise((resolve) => setTimeout(resolve, 1500));
      // One key and one draft go ahead unmeasured, so that what happens only the first time stays
      // out of the average.
      type(0);
      draftNow();
      await draftsStored();

      let typing = 0;
      let drafts = 0;
      for (let key = 1; key <= KEYS; key++) {
        typing += timed(() => type(key));
        const draft = timed(draftNow);
        // A draft is not made for each key, so a key bears its share. With a draft of 20 ms and a
        // wait of 1000 ms, ten keys come in between and each bears 2 ms.
        drafts += draft * (MS_A_KEY / waitAfterDraft(draft));
        // Storing is waited for outside the measured time, and is over before the next key.
        await draftsStored();
      }
      cancelAutosave();
      end();
      return { ours: (typing + drafts) / KEYS, reference: plainKeystroke(html), aim: { under: 4 } };
    },
  },
];

function longPage(): string {
  const words =
    'The apples of this tree are ripe, and whoever passes by may take as many as they can carry home. ';
  const paragraphs = Array.from(
    { length: PARAGRAPHS },
    (_, n) => `<p data-lumivex-ele-id="p${n}">Of tree ${n}: ${words}It stands by the north wall.</p>`,
  );
  return `<!doctype html>\n<html><head><title>Trees</title></head><body>\n${paragraphs.join('\n')}\n</body></html>\n`;
}

/** As the frame posts it. */
function type(key: number): void {
  // The text grows by one letter with each key, so no report repeats the one before.
  const op: Partial<FrameToHost['operation']> = {
    type: 'textEdit',
    elementId: 'p5000',
    timestamp: key,
    newOuterHTML: `<p data-lumivex-ele-id="p5000">Of tree 5000: ${'x'.repeat(key)}</p>`,
  };
  takeFrameReport('operation', op);
}

/**
 * Measures synchronous work; what the work leaves for later isn't counted.
 */
function timed(work: () => void): number {
  const began = performance.now();
  work();
  return performance.now() - began;
}

function plainKeystroke(html: string): number {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  const doc = frame.contentDocument!;
  doc.write(html);
  doc.close();
  doc.body.contentEditable = 'true';
  doc.body.focus();
  // Ids count from 0, so this is the paragraph p5000 that the other measurement edits. The caret
  // stands after "Of t", inside its text.
  doc.getSelection()!.collapse(doc.querySelectorAll('p')[5000]!.firstChild, 4);
  // The clock starts once the page is parsed and the caret is set, so only the insertions count.
  const began = performance.now();
  for (let key = 0; key < KEYS; key++) doc.execCommand('insertText', false, 'x');
  const each = (performance.now() - began) / KEYS;
  frame.remove();
  return each;
}
