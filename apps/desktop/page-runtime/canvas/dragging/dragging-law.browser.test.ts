/*
 * Plays seeded runs of random drags on a live page and checks that undoing them all gives back the
 * exact text the page was parsed from. Each run parses the text into a source copy, fills the live
 * body from that copy, and lands every 'operation' and 'content-changed' message of the drag code
 * in the copy. Page and copy are compared by element count after each drag, and by text once the
 * undo stack is empty. The body, the host link and the undo stack outlive a run, so each seed
 * begins by setting them anew.
 */
import { beforeAll, expect, test } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { FrameDocSeq } from '../../../app/editor/frame/document-sequence.ts';
import { landContentReport, landOperation } from '../../../app/page-copy/land-frame-report.ts';
import { construct } from '../../../app/page-copy/source-document.ts';
import { pageText } from '../../../app/page-copy/write-page.ts';
import { replaceHost } from '../../core/frame/host-link.ts';
import { watchRemovals } from '../../core/history/removed-place.ts';
import { RandomEdits } from '../../core/history/test-edits.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { openFrame } from '../../core/test-frame.ts';
import { provideLayout } from '../start-canvas.ts';
import { createBoxDrag } from './box-drag.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 30 }, (_, i) => i + 1);

/** Written as people write, so that a page that was written anew would differ. */
const PAGE = `<!DOCTYPE html>
<html><head><title>Fair</title><style>
  * { box-sizing: border-box } body { margin: 0; width: 400px }
  .deck { height: 120px } [data-lumivex-slide] { position: relative; height: 120px }
  [data-lumivex-box] { position: absolute }
  .grid { display: grid; gap: 4px; grid: auto-flow 30px / repeat(6, 1fr); height: 130px }
</style></head>
<body>
<div class=deck data-lx-visual='presentation@v1'><section data-lumivex-slide data-lumivex-canvas>
  <div data-lumivex-box  style="left:5%;top:10%; width:20%;height:30%">Caf&eacute;</div>
  <div data-lumivex-box style='left:40px; top:40px; width:25%; height:20%; transform:rotate(8deg)'></div>
  <div data-lumivex-box style="left:60%;top:50%;width:20%;height:30%;scale:-1 1"></div>
  <aside hidden data-lumivex-notes>Say hello</aside>
</section></div>
<main class=grid data-lx-visual="fluid@v1">
  <div style="grid-column:1/3;grid-row:1/2">One</div>
  <div data-lx-group=g_1 style='grid-area: 1 / 4 / 3 / 6; transform: rotate(3deg)'>Two</div>
  <div data-lx-group=g_1 style="grid-column: 1 / 2; grid-row: 3">Three</div>
</main>
<section><p>First &mdash; of all</p>
  <article class="card"><h3>Beds</h3><p>Beans</p></article>
  <article class="card"><h3>Tools</h3><p>Rake <img width=20 height=10> and hoe</p></article>
  <ul><li>one</li><li>two</li></ul>
</section>
</body></html>
`;
/**
 * The picks mix boxes placed by coordinates, blocks on grid lines and blocks in the flow, down to
 * single items and a picture, so one run crosses several kinds of drag.
 */
const DRAGGED = '[data-lumivex-box], main > div, section > p, article, article > *, li, img';

beforeAll(() => {
  provideLayout();
  watchRemovals();
  // The runs replace only the body, so the page's own style has to be put into the head once.
  // Without it the boxes and the grid would have no layout to drag in.
  document.head.append(construct(PAGE).doc.querySelector('style')!);
});

test('whatever is dragged wherever: as many undos give the very text of the page', () => {
  for (const seed of SEEDS) {
    openFrame('');
    undoManager.undoStack = [];
    const copy = construct(PAGE);
    document.body.innerHTML = copy.doc.body.innerHTML;
    document.body.setAttribute(ELEMENT_ID_ATTR, copy.doc.body.getAttribute(ELEMENT_ID_ATTR)!);
    // A landing that asks to read the whole page fails the run: each change has to land from its
    // own message.
    const frame = { sequence: new FrameDocSeq(), unplaced: new Set<string>(), readPage: () => expect.fail() };
    replaceHost((channel, [payload]) => {
      if (channel === 'operation') landOperation(copy, payload as EditOp, frame);
      if (channel === 'content-changed') landContentReport(copy, payload as ContentReport, frame);
    });

    const random = new RandomEdits(seed);
    for (let i = 0; i < 12; i++) {
      const el = random.pick([...document.querySelectorAll<HTMLElement>(DRAGGED)]);
      // The press lies 2 px inside the top left corner of the element as it stands now, after the
      // drags before it.
      const { left, top } = el.getBoundingClientRect();
      const drag = createBoxDrag(el, left + 2, top + 2, { clamped: random.below(2) === 0 });
      const altKey = random.below(2) === 0;
      for (let step = 0; step < 2; step++)
        drag?.move(random.below(400), random.below(500), new MouseEvent('mousemove', { altKey }));
      // Any number but 0 commits; a cancelled drag has to leave page and copy equal too.
      if (random.below(5)) drag?.commit();
      else drag?.cancel();
      expect(copy.doc.body.querySelectorAll('*').length, `seed ${seed}, drag ${i}`).toBe(authored());
    }
    while (undoManager.undoStack.length) undoManager.undo();
    expect(stripElementIdAttrs(pageText(copy)), `seed ${seed}`).toBe(PAGE);
  }
});

/**
 * Overlay elements and what is in them stand in the live body but not in the copy, so they are not
 * counted.
 */
function authored(): number {
  return document.querySelectorAll('body *:not([data-veskarune-overlay], [data-veskarune-overlay] *)').length;
}
