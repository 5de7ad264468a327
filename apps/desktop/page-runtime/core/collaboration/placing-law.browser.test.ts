/*
 * Plays a person's frame and the shell against each other over two queues and checks that both end
 * with the same page. The test's own document is the frame: what it sends lands in toShell until
 * hear takes it, and new versions of the shell's copy wait in toFrame until tell delivers them.
 * Acts run in random or scripted order, so that edits cross on the way; then the queues are
 * emptied in rounds and the pages compared. The tests share one shell and one document, so each
 * begins by setting the body, the copy and toShell anew.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { FrameDocSeq } from '../../../app/editor/frame/document-sequence.ts';
import { landContentReport, landOperation, loadForDrawn } from '../../../app/page-copy/land-frame-report.ts';
import { construct, type SourceDocument } from '../../../app/page-copy/source-document.ts';
import { writtenAnew } from '../../../app/page-copy/write-page.ts';
import { splitTextBlock } from '../../editing/keys/block-joins.ts';
import { flushWritingNow } from '../../editing/session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { startEditing } from '../../editing/start-editing.ts';
import { sendContentChanged, sendUntold, sendWrittenBeside } from '../frame/content-report.ts';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { RandomEdits } from '../history/test-edits.ts';
import { installDrawnNames } from '../identity/drawn-names.ts';
import { buildElementReplaceOp } from '../identity/element-operations.ts';
import { emitOperation } from '../operations/emit-operation.ts';
import { pushElementDelete, pushElementInsert, pushElementReplace } from '../operations/record-edit.ts';
import { styleStep } from '../operations/style-step.ts';
import { installNewContent } from './new-content.ts';
import { noteChangedElement } from './own-changes.ts';
import { keepElement } from './unheard-operations.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 80 }, (_, i) => i + 1);

const PLAYER = '<script defer src="/static/presentation/presentation-widget.js"></script>';

/** The shell with its copy of the page, at the other end of a line on which messages take their time. */
class Shell {
  /**
   * Has to be set with construct before anything is heard or shown.
   */
  copy!: SourceDocument;
  readonly toShell: { channel: string; payload: never }[] = [];
  readonly toFrame: [channel: string, args: unknown[]][] = [];
  /**
   * What the landing functions get to reach the frame with; it outlives the single runs, so
   * version numbers go on from one to the next.
   */
  readonly #frame = {
    sequence: new FrameDocSeq(),
    unplaced: new Set<string>(),
    readPage: () => {
      // The names are copied into the message before the set is cleared, so a request carries only
      // those gathered since the one before.
      this.toFrame.push(['page:read', [[...this.#frame.unplaced]]]);
      this.#frame.unplaced.clear();
    },
    // A change that comes with a landing message takes the same way as a collaborator's, and so
    // becomes a version of its own.
    showing: (change: () => boolean) => this.show(change),
  };

  /**
   * Runs a change on the copy and queues the result for the frame. A change that returns false
   * sends nothing and uses up no version number.
   */
  show(change: () => boolean): boolean {
    // Has to be written out first, because the change works on the copy itself.
    const before = writtenAnew(this.copy);
    if (!change()) return false;
    const html = writtenAnew(this.copy);
    // The edit leads backwards, from the new text to the old one. Where there is none, an edit
    // that deletes and inserts nothing takes its place.
    const toBefore = computeMinimalEdit(html, before) ?? { index: 0, deleteCount: 0, insert: '' };
    const meta: FrameDocMeta = { ...this.#frame.sequence.next(), toBefore };
    this.toFrame.push(['set-content', [html, meta]]);
    return true;
  }

  /** It hears of an element that a script has drawn, doesn't know it, and reads the page. */
  hearOfDrawn(): void {
    const op = { type: 'attributeChange', elementId: 'drawn', attribute: 'class', newValue: 'x' } as const;
    landOperation(this.copy, { ...op, timestamp: 0 }, this.#frame);
  }

  /**
   * Takes in the oldest message. With an empty queue nothing happens, and a message on any other
   * channel is dropped.
   */
  hear(): void {
    const message = this.toShell.shift();
    if (message?.channel === 'operation') landOperation(this.copy, message.payload, this.#frame);
    if (message?.channel === 'content-changed') landContentReport(this.copy, message.payload, this.#frame);
  }
}

/** The frame counts on one that goes on numbering its versions. */
const shell = new Shell();
/**
 * Takes the host's place on both sides: what the frame sends is queued with its first argument as
 * the payload, and the function that comes back hands the frame a message.
 */
const tell = replaceHost((channel, [payload]) => shell.toShell.push({ channel, payload } as never));

beforeAll(async () => {
  await loadForDrawn(true);
  beginFrame();
  installDrawnNames();
  startEditing();
  installNewContent();
  // Those of the test's own page would count as the document's, which draw in it.
  for (const own of document.scripts) own.setAttribute(OVERLAY_ATTR, '');
});
afterEach(stopTextEditing);

test.each([
  ['a deck', PLAYER, false],
  ['a page whose scripts draw', '<script>let drawn;</script>', true],
])(
  'what one does on %s while another writes there is the same for both in the end',
  async (_, script, isDrawn) => {
    for (const seed of SEEDS) {
      const random = new RandomEdits(seed);
      // afterEach runs only between tests, while this loop plays many runs within one.
      stopTextEditing();
      shell.toShell.length = 0;
      // The parts are shared out so that the outcome is known: only the collaborator writes in a,
      // the person moves or refills b, types in c and adds pictures to s.
      document.body.innerHTML = `<main ${id('m')}><section ${id('s')} data-lumivex-slide><div ${id('a')}>word</div><div ${id('b')} style="left: 1px; top: 1px;">two</div><p ${id('c')}>three</p></section></main>${script}`;
      shell.copy = construct(
        `<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`,
      );
      // Functions rather than elements, since a version that arrives may put other elements in
      // their place.
      const [slide, box] = [() => at(document, 's'), () => at(document, 'b')];
      // The ids that should be there in the end, oldest first.
      const pictures: string[] = [];
      // The place starts at 1 because the box's style does. Pictures and refills share one
      // counter: after picture n1 a refill reads "made 2".
      let [place, made, typed, theirs] = [1, 0, 0, 0];

      // Both sides get the same number, so a step that is lost or lands too late shows as unequal
      // ones, such as left 3px beside top 2px.
      const move = () => {
        place++;
        const steps = ['left', 'top'].flatMap((side) => styleStep(box(), side, `${place}px`));
        for (const step of steps) emitOperation(step);
      };
      const insert = () => {
        const picture = document.createElement('img');
        pictures.push(`n${++made}`);
        picture.setAttribute('data-lumivex-ele-id', `n${made}`);
        slide().append(picture);
        // The picture is appended, so its index is the last one: 3 for the first picture behind
        // the three blocks.
        pushElementInsert(slide(), slide().children.length - 1, picture.outerHTML);
      };
      const remove = () => {
        const picture = pictures.length > 0 && at(document, pictures[0]!);
        // The version that brings it back can still be on its way.
        if (!picture) return;
        pictures.shift();
        // Asked before the picture goes; afterwards indexOf would give -1.
        const index = [...slide().children].indexOf(picture);
        picture.remove();
        pushElementDelete(slide(), index, picture.outerHTML);
      };
      const replace = () => {
        // The markup from before the change goes with the report, so it is read first.
        const before = box().outerHTML;
        box().innerHTML = `<b>made ${++made}</b>`;
        pushElementReplace(box(), before);
      };
      // Stands in for typing: the text changes between beforeinput and input, as it does with a
      // real key, and the caret ends up behind it. The first child of the line has to be its text.
      const write = () => {
        const line = at(document, 'c');
        line.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
        const text = line.firstChild as Text;
        text.appendData(` mine${++typed}`);
        getSelection()!.collapse(text, text.length);
        line.dispatchEvent(new InputEvent('input', { bubbles: true }));
      };
      const report = () => flushWritingNow?.();
      const collaborate = () =>
        shell.show(() => {
          at(shell.copy.doc, 'a').append(` theirs${++theirs}`);
          // Joins the appended text node to the one before it, as reading the written page again
          // would.
          shell.copy.doc.normalize();
          return true;
        });
      const arrive = () => {
        const [message] = shell.toFrame.splice(0, 1);
        if (message) tell(...message);
      };
      const hear = () => shell.hear();

      startTextEditing(at(document, 'c'));
      // The shell knows the frame from its first report on.
      move();
      while (shell.toShell.length) hear();
      // A page whose scripts draw gets the unknown drawn element in place of the refill of the
      // box.
      const own = [move, insert, remove, write, write, report, isDrawn ? () => shell.hearOfDrawn() : replace];
      for (let i = 0; i < 25; i++) {
        // Picks from 16 entries. Those that stand here three times, or twice like write, come up
        // more often, so that messages are delivered about as fast as they are made.
        random.pick([
          ...own,
          collaborate,
          collaborate,
          collaborate,
          arrive,
          arrive,
          arrive,
          hear,
          hear,
          hear,
        ])();
        // Lets microtasks run before the next act, among them the callbacks of mutation observers.
        await null;
      }
      // One round isn't enough: what the shell hears can make it ask for the page or send a
      // version, and the frame may answer that in turn.
      for (let quiet = 0; quiet < 4; quiet++) {
        report();
        await null;
        while (shell.toFrame.length) arrive();
        while (shell.toShell.length) hear();
      }
      const shown = partsOf(document);
      // Both lists are sorted as text, with n10 before n2, so this compares which pictures are
      // there and not their order.
      expect(shown.pictures, `seed ${seed}`).toEqual(pictures.toSorted());
      expect(shown.style, `seed ${seed}`).toBe(`left: ${place}px; top: ${place}px;`);
      // Counting finds words that were lost as well as words that came twice.
      expect(shown.words[0]!.match(/theirs/g)?.length ?? 0, `seed ${seed}`).toBe(theirs);
      expect(shown.words[2]!.match(/mine/g)?.length ?? 0, `seed ${seed}`).toBe(typed);
      expect(partsOf(shell.copy.doc), `seed ${seed}: the shell's copy`).toEqual(shown);
    }
  },
);

/**
 * The acts that stand here twice are drawn more often.
 */
const ACTS = [
  'write',
  'write',
  'enter',
  'report',
  'ask',
  'collaborate',
  'arrive',
  'arrive',
  'hear',
  'hear',
] as const;
type Act = (typeof ACTS)[number];

test('in a page whose scripts draw, each word typed after Enter stands once, also while colleagues’ changes arrive', async () => {
  // The shell asks what was written, and two versions that it made before the answer arrive after it.
  await playLines(
    'an answer on its way',
    'enter report hear hear hear ask arrive collaborate arrive write report collaborate arrive'.split(
      ' ',
    ) as Act[],
  );
  for (const seed of SEEDS) {
    const random = new RandomEdits(seed);
    await playLines(
      `seed ${seed}`,
      Array.from({ length: 30 }, () => random.pick<Act>(ACTS)),
    );
  }
});

/**
 * Plays one story on a fresh page. A first word is typed and heard before it begins; afterwards
 * both sides are brought to rest and compared.
 */
async function playLines(name: string, story: readonly Act[]): Promise<void> {
  stopTextEditing();
  shell.toShell.length = 0;
  document.body.innerHTML = `<main ${id('m')}><p ${id('a')}>word</p><p ${id('c')}>line</p><p ${id('e')}>end</p></main><script>let drawn;</script>`;
  shell.copy = construct(`<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`);
  // Drawn lines come in after the copy was made, so the shell knows nothing of them.
  at(document, 'a').before(drawnLine());
  at(document, 'c').after(drawnLine());
  await null;
  const [typed, theirs]: [string[], string[]] = [[], []];
  // Looked up for each act, since Enter can take the editing to another line.
  const host = () => document.querySelector<HTMLElement>('[contenteditable=true]')!;
  const acts: Record<Act, () => unknown> = {
    write() {
      // The number is the length before the push, so the first word is mine0.
      typed.push(`mine${typed.length}`);
      host().dispatchEvent(new InputEvent('beforeinput', { bubbles: true, inputType: 'insertText' }));
      document.execCommand('insertText', false, ` ${typed.at(-1)}`);
    },
    enter: () => splitTextBlock(host()),
    report: () => flushWritingNow?.(),
    ask: () => shell.hearOfDrawn(),
    collaborate: () =>
      shell.show(() => {
        theirs.push(`theirs${theirs.length}`);
        at(shell.copy.doc, 'a').append(` ${theirs.at(-1)}`);
        shell.copy.doc.normalize();
        return true;
      }),
    arrive() {
      const [message] = shell.toFrame.splice(0, 1);
      if (message) tell(...message);
    },
    hear: () => shell.hear(),
  };
  startTextEditing(at(document, 'c'));
  // Behind the line's only text node, so that the first word makes it "line mine0".
  getSelection()!.collapse(at(document, 'c'), 1);
  acts.write();
  acts.report();
  while (shell.toShell.length) acts.hear();
  for (const act of story) {
    acts[act]();
    await null;
  }
  for (let quiet = 0; quiet < 4; quiet++) {
    acts.report();
    await null;
    while (shell.toFrame.length) acts.arrive();
    while (shell.toShell.length) acts.hear();
  }
  const lines = (page: Document) => Array.from(page.querySelectorAll('p'), (line) => line.textContent!.trim());
  // Drawn lines are left out only of what is shown. One that got into the file would make the
  // comparison fail.
  const [file, shown] = [lines(shell.copy.doc), lines(document).filter((line) => line !== 'drawn')];
  // Joining the lines first leaves aside where Enter has split them: this asks for each word once
  // and in order. The next check compares line by line.
  expect(file.join(' ').split(/\s+/), name).toEqual(['word', ...theirs, 'line', ...typed, 'end']);
  expect(shown, name).toEqual(file);
}

/**
 * Has no id, so nothing in the page names it.
 */
function drawnLine(): HTMLElement {
  const line = document.createElement('p');
  line.textContent = 'drawn';
  return line;
}

// Each row names a change, a piece of markup or text to look for afterwards, and the change
// itself. They differ in how they reach the shell: as operations, as reports of content, or both.
test.each<[string, string, () => void]>([
  [
    'what Vyr rewrites',
    'three',
    () => {
      const line = at(document, 'c');
      line.textContent = 'three';
      emitOperation(buildElementReplaceOp(line, ''));
      sendContentChanged(`[${id('c')}]`, { elements: [line] });
    },
  ],
  [
    'a line in a drawing',
    'a shape',
    () => {
      const drawing = at(document, 'd');
      drawing.innerHTML = `<div ${id('shape')} data-lx-shape>a shape</div>`;
      noteChangedElement(drawing);
      keepElement(drawing);
      sendUntold(`[${id('f')}]`);
    },
  ],
  [
    'a column’s width',
    '120px',
    () => {
      const table = at(document, 't');
      const before = table.outerHTML;
      at(document, 'col').style.width = '120px';
      pushElementReplace(table, before);
    },
  ],
  [
    'words beside all paragraphs',
    'beside',
    () => {
      // Bare text outside main has no element of its own, so the body is noted as what has
      // changed.
      at(document, 'm').before('beside');
      noteChangedElement(document.body);
      sendWrittenBeside();
    },
  ],
])(
  'on a page whose scripts draw, %s stays where a colleague’s change crosses it, without what is drawn',
  async (_, made, change) => {
    stopTextEditing();
    shell.toShell.length = 0;
    document.body.innerHTML = `<main ${id('m')}><p ${id('a')}>one</p><p ${id('c')}>two</p><figure ${id('f')}><div ${id('d')} data-lx-draw></div></figure><table ${id('t')}><tbody ${id('tb')}><tr ${id('r')}><td ${id('col')}>x</td></tr></tbody></table><div ${id('n')}></div></main><script>let drawn;</script>`;
    shell.copy = construct(
      `<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`,
    );
    // Filled only after the copy was made, so this paragraph must never turn up in the file.
    at(document, 'n').innerHTML = '<p>drawn</p>';
    // The shell knows the frame from its first report on.
    for (const step of styleStep(at(document, 'a'), 'color', 'red')) emitOperation(step);
    while (shell.toShell.length) shell.hear();
    // This version is queued before the person's change is made and delivered after it, which is
    // how the two cross.
    shell.show(() => {
      at(shell.copy.doc, 'a').append(' theirs');
      return true;
    });
    change();
    for (let quiet = 0; quiet < 4; quiet++) {
      await null;
      while (shell.toShell.length) shell.hear();
      while (shell.toFrame.length) tell(...shell.toFrame.shift()!);
    }
    for (const page of [document, shell.copy.doc]) {
      // Splitting at the text gives two parts when it stands there once, one part when it is
      // missing and three when it is doubled.
      expect(page.body.innerHTML.split(made).length, 'once').toBe(2);
      expect(at(page, 'a').textContent).toBe('one theirs');
    }
    expect(at(shell.copy.doc, 'm').textContent).not.toContain('drawn');
    expect(at(document, 'n').textContent).toBe('drawn');
  },
);

test.each([false, true])(
  'a line that is deleted and taken back while a colleague writes is saved as it was, without what is drawn in it (the shell has heard of the first: %s)',
  async (hasHeard) => {
    stopTextEditing();
    shell.toShell.length = 0;
    document.body.innerHTML = `<main ${id('m')}><p ${id('a')}>one</p><p ${id('c')}>two <b ${id('k')}></b></p></main><script>let drawn;</script>`;
    const html = `<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`;
    shell.copy = construct(html);
    // The line's markup is taken from the copy while nothing has been drawn in it; in the end the
    // file has to hold exactly this again.
    const [main, line, file] = [at(document, 'm'), at(document, 'c'), at(shell.copy.doc, 'c').outerHTML];
    at(document, 'k').textContent = 'drawn';
    // Script output now stands in the line twice, once inside the known b and once as an element
    // of its own, and the markup reported below contains both.
    line.insertAdjacentHTML('beforeend', `<i ${id('z')}>drawn</i>`);
    for (const step of styleStep(at(document, 'a'), 'color', 'red')) emitOperation(step);
    while (shell.toShell.length) shell.hear();
    const collaborate = () =>
      shell.show(() => {
        at(shell.copy.doc, 'a').append(' theirs');
        return true;
      });
    // Sent before the deletion, this version still has the line in it when it reaches the frame.
    if (!hasHeard) collaborate();
    line.remove();
    pushElementDelete(main, 1, line.outerHTML);
    await null;
    if (hasHeard) {
      while (shell.toShell.length) shell.hear();
      // The shell makes a new copy of each version.
      shell.copy = construct(writtenAnew(shell.copy));
      collaborate();
    }
    // The same element comes back, not a copy, with what was drawn in it.
    main.append(line);
    pushElementInsert(main, 1, line.outerHTML);
    for (let quiet = 0; quiet < 4; quiet++) {
      await null;
      while (shell.toShell.length) shell.hear();
      while (shell.toFrame.length) tell(...shell.toFrame.shift()!);
    }
    expect(at(shell.copy.doc, 'a').textContent).toBe('one theirs');
    expect(at(shell.copy.doc, 'c').outerHTML).toBe(file);
    expect(at(document, 'c').textContent).toBe('two drawndrawn');
  },
);

test('what somebody writes in a line that a script has drawn is theirs, and stands where it is shown', async () => {
  stopTextEditing();
  shell.toShell.length = 0;
  document.body.innerHTML = `<main ${id('m')}><ul ${id('u')}></ul><p ${id('a')}>one</p></main><script>let drawn;</script>`;
  shell.copy = construct(`<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`);
  at(document, 'u').innerHTML = `<li ${id('y')}>drawn</li><li ${id('z')}>drawn</li>`;
  const line = at(document, 'z');
  const before = line.outerHTML;
  line.append(' mine');
  // Sent as a text edit, though it is built as a replacement of the whole element.
  emitOperation({ ...buildElementReplaceOp(line, before), type: 'textEdit' });
  for (let quiet = 0; quiet < 4; quiet++) {
    await null;
    while (shell.toShell.length) shell.hear();
    while (shell.toFrame.length) tell(...shell.toFrame.shift()!);
  }
  // The line that was written in comes into the file with its drawn word, while its untouched
  // neighbour y stays out.
  expect(at(shell.copy.doc, 'm').innerHTML).toBe(
    `<ul ${id('u')}><li ${id('z')}>drawn mine</li></ul><p ${id('a')}>one</p>`,
  );
});

test('what is put between lines around which a script has drawn cards stands between them in the file', async () => {
  stopTextEditing();
  shell.toShell.length = 0;
  document.body.innerHTML = `<main ${id('m')}><p ${id('a')}>one</p><p ${id('c')}>two</p></main><script>let drawn;</script>`;
  shell.copy = construct(`<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`);
  const main = at(document, 'm');
  // The children are copied into an array first, since the live collection changes as cards take
  // the place of lines.
  for (const line of [...main.children]) {
    const card = document.createElement('div');
    card.setAttribute('data-lumivex-ele-id', `card-${line.textContent}`);
    line.replaceWith(card);
    card.append(line);
  }
  main.firstElementChild!.insertAdjacentHTML('afterend', `<hr ${id('n')}>`);
  // Index 1 counts the cards shown here. The copy has none, so the rule has to find its place
  // between the bare lines.
  pushElementInsert(main, 1, at(document, 'n').outerHTML);
  await null;
  while (shell.toShell.length) shell.hear();
  expect([...at(shell.copy.doc, 'm').children].map((el) => el.localName)).toEqual(['p', 'hr', 'p']);
});

/**
 * Serves as an attribute in markup and, in brackets, as a selector. It is declared below the
 * tests, so only code that runs later may call it: a table row that did so at once would throw.
 */
const id = (name: string) => `data-lumivex-ele-id="${name}"`;
/**
 * Can give null despite its type, so whoever looks for something that may be gone has to check, as
 * remove does.
 */
const at = (page: Document, name: string) => page.querySelector<HTMLElement>(`[${id(name)}]`)!;

/**
 * Reduces a page to what both sides have to agree on, which leaves out the order of the pictures
 * and anything drawn elsewhere.
 */
function partsOf(page: Document) {
  const pictures = [...page.querySelectorAll('img')].map((img) => img.getAttribute('data-lumivex-ele-id')!);
  return {
    style: at(page, 'b').getAttribute('style'),
    words: ['a', 'b', 'c'].map((name) => at(page, name).textContent),
    pictures: pictures.sort(),
  };
}
