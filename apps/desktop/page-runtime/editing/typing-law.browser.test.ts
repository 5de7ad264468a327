/*
 * Plays random editing on a page, with the choices of a walk drawn from its seed, and checks the
 * result against a second document. Each test opens a page, parses a copy of it and takes its
 * steps: placing the selection, typing, commands, searching, pasting or pausing. Only afterwards
 * are the posted changes landed in the copy, in their order, and compared with the page. The undo
 * stack is then emptied and replayed, with the same comparison at both ends. Linked values,
 * suggesting, the clipboard and pagination keep state between tests, so each walk resets or reuses
 * them before it begins.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { type Random, randomFrom, seedsToPlay } from '../../../../scripts/seeded-random.ts';
import { FrameDocSeq } from '../../app/editor/frame/document-sequence.ts';
import { type FrameSide, landContentReport, landOperation } from '../../app/page-copy/land-frame-report.ts';
import { construct, type SourceDocument } from '../../app/page-copy/source-document.ts';
import { installUndoHistory, performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../core/operations/clean-markup.ts';
import { __linkedValues, installLinkedValues } from '../documents/linked/install-linked-values.ts';
import { installPagination } from '../documents/pages/paginate.ts';
import { toggleChecklistItem } from './caret/checklist-boxes.ts';
import { clipboardStep, emptyClipboard } from './clipboard/test-clipboard.ts';
import { typeText } from './keys/typed-text.ts';
import { editingElement, flushWritingNow, hooksOf } from './session/editing-state.ts';
import { stopTextEditing } from './session/text-session.ts';
import { placeSelection } from './test-selection.ts';
import { applyToolbarAction } from './toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from './written-page.ts';

/**
 * Whatever is written, listed and formatted: a copy of the page that applied every posted change equals the page, undoing
 * everything gives back the first page, and redoing everything the last. Every third page is shown on sheets so small that
 * most lines stand at the end of one; the others hold a linked value.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(12);
/**
 * Each step adds one entry to the log, which is printed with the seed when a walk fails.
 */
const STEPS = 40;

// Installed once for the whole run, before any page is opened.
installUndoHistory();

/**
 * The ids are written out, so the page and its copy name the same elements from the start. The
 * blocks cover a heading, nested lists, a quotation and a table, where Enter, Backspace and Tab
 * act differently.
 */
const PAGE = `<h1 data-lumivex-ele-id="a">A heading</h1>
<p data-lumivex-ele-id="b">one <strong data-lumivex-ele-id="c">two</strong> three</p>
<ul data-lumivex-ele-id="d"><li data-lumivex-ele-id="e">four</li><li data-lumivex-ele-id="f">five<ol data-lumivex-ele-id="g"><li data-lumivex-ele-id="h">six</li></ol></li></ul>
<blockquote data-lumivex-ele-id="i">seven</blockquote>
<table data-lumivex-ele-id="j"><tbody data-lumivex-ele-id="k"><tr data-lumivex-ele-id="l"><td data-lumivex-ele-id="m">eight</td><td data-lumivex-ele-id="n">nine</td></tr></tbody></table>
<p data-lumivex-ele-id="o">ten</p>`;

/** Two places of one value: each follows what is typed in the other. */
const LINKED_PAGE = PAGE.replace(/three|ten/g, (word) => {
  // The word found serves as the id as well, so the two spans get the ids "three" and "ten" while
  // sharing the value "v".
  return `${word} <span data-lx-var="v" data-lumivex-ele-id="${word}">120 USD</span> and`;
});

/**
 * Each letter is both the id and the first word of its paragraph, so a failed comparison shows
 * which one moved. The text is longer than a line, so the columns have to break within paragraphs.
 */
const COLUMNS = `<div data-lx-doc-columns="2" style="column-count: 2" data-lumivex-ele-id="q">${[
  'r',
  's',
  't',
  'u',
  'v',
]
  .map((id) => `<p data-lumivex-ele-id="${id}">${id} and more words than fit into one line</p>`)
  .join('')}</div><p data-lumivex-ele-id="w">end</p>`;

/** Its head stands on each of its pages. */
const LONG_TABLE = `<table data-lumivex-ele-id="ta"><thead data-lumivex-ele-id="tb"><tr data-lumivex-ele-id="tc"><th data-lumivex-ele-id="td">No</th></tr></thead><tbody data-lumivex-ele-id="te">${Array.from(
  { length: 8 },
  (_, at) => `<tr data-lumivex-ele-id="tr${at}"><td data-lumivex-ele-id="td${at}">${at}</td></tr>`,
).join('')}</tbody></table>`;

/**
 * These are strings for userEvent.keyboard: {Shift>} holds the key until {/Shift}, and [[ writes a
 * single bracket. An entry that stands twice, such as Enter, is drawn twice as often. Several
 * begin a new line with a mark like "- " or "## ", which typing may turn into a list or heading.
 */
const KEYS = [
  'x',
  'yz ',
  ' ',
  '{Enter}',
  '{Enter}',
  '{Enter}- a',
  '{Enter}## b',
  '{Enter}1. c',
  '{Enter}[[x] d',
  '{Enter}> e',
  '{Shift>}{Enter}{/Shift}',
  '{Backspace}',
  '{Backspace}{Backspace}{Backspace}',
  '{Delete}',
  '{End}{Delete}{Delete}',
  '{Home}{Backspace}{Backspace}',
  '{Control>}{Backspace}{/Control}',
  '{ArrowDown}',
  '{Tab}',
  '{Shift>}{Tab}{/Shift}',
  '{Control>}b{/Control}',
  '{Control>}i{/Control}w',
  '{Control>}z{/Control}',
  '{Control>}{Shift>}z{/Shift}{/Control}',
];
/**
 * Right-to-left words, and letters made of several code units: the flag has four and the accented
 * e has two. A caret or a deletion that counted single units would cut them apart.
 */
const TEXTS = ['שלום', 'مرحبا', '👩‍👩‍👧‍👦', '🇨🇭', 'e\u0301', '語'];
const COMMANDS: [string, string?][] = [
  ['bold'],
  ['underline'],
  ['strikethrough'],
  ['superscript'],
  ['removeFormat'],
  ['foreColor', '#cc0000'],
  ['backColor', '#ffee00'],
  ['backColor', 'transparent'],
  ['fontSize', '20px'],
  ['fontName', 'Georgia'],
  ['justifyCenter'],
  ['justifyLeft'],
  ['insertUnorderedList'],
  ['insertOrderedList'],
  ['insertChecklist'],
  ['setBlockType', 'h2'],
  ['setBlockType', 'p'],
  ['setBlockType', 'title'],
  ['setBlockType', 'pre'],
  ['indent'],
  ['outdent'],
  ['insertHorizontalRule'],
  ['setFirstLineIndent', 'first'],
  ['setFirstLineIndent', 'hanging'],
  ['docBorder', '{"sides":"box","fill":"#eeeeff"}'],
  ['docBorder', '{"sides":"none"}'],
  ['docRestartNumbering', '3'],
  ['docContinueNumbering'],
  ['docChangeCase', 'upper'],
  ['docChangeCase', 'title'],
  ['insertLink', 'example.com'],
  ['unlink'],
  ['docSuggesting', '{"on":true,"by":"Ann"}'],
  ['docSuggesting', '{"on":true,"by":"Ben"}'],
  ['docSuggesting', '{"on":false}'],
  ['docResolveSuggestions', '{"ids":[],"accept":true}'],
  ['docResolveSuggestions', '{"ids":[],"accept":false}'],
  ['docSelectMatching'],
  ['docDictate', '[{"text":"so."},{"paragraph":true},{"text":"on"},{"line":true},{"text":"it"}]'],
  ['insertEquation', '{"display":"inline","tex":"x"}'],
  ['insertEquation', '{"display":"block","tex":"y"}'],
];
/**
 * The order is random, so a step or a replacement can also come before anything was searched for,
 * or after the empty query.
 */
const MESSAGES: [string, object][] = [
  ['find:highlight', { query: 'e' }],
  ['find:highlight', { query: 'e.|o', useRegex: true }],
  ['find:highlight', { query: '' }],
  ['find:step', { by: -1 }],
  ['find:replace', { replacement: 'oe' }],
  ['find:replaceAll', { replacement: 'a' }],
];

for (const seed of SEEDS) {
  test(`a copy follows, and undo leads back (seed ${seed})`, async () => {
    const random = randomFrom(seed);
    // Suggesting may still be on from the walk before, and it would change what the same seed does
    // here.
    applyToolbarAction({ command: 'docSuggesting', value: '{"on":false}' });
    emptyClipboard();
    if (!__linkedValues) installLinkedValues();
    __linkedValues!.forgetSession();
    // Seeds 3, 6, 9 and so on are shown in pages and get the columns and the long table. The
    // others get the linked values.
    const isPaged = seed % 3 === 0;
    const page = openPage(isPaged ? PAGE + COLUMNS + LONG_TABLE : LINKED_PAGE);
    if (isPaged) showInPages(page.tab);
    // The copy is parsed before the first step, because the posted changes build on exactly this
    // state.
    const copy = construct(document.body.innerHTML);
    const first = written(page.tab);
    const log: string[] = [];
    for (let step = 0; step < STEPS; step++) log.push(await takeStep(page, random));
    // Sessions end before the last page is read, so that what they still hold back is in the page
    // and among the posted changes.
    __linkedValues!.endSession();
    stopTextEditing();
    const story = `seed ${seed}: ${log.join(' | ')}`;
    const last = written(page.tab);
    // Undo and redo do not touch ticks, so these are left out where a page is compared across
    // them. The copy is compared with its ticks, which have to be posted like other changes.
    const untick = (html: string) => html.replaceAll(' data-lx-checked=""', '');
    const markup = withoutDrawnRows(page.tab);
    // The DOM can hold what markup cannot express, such as a paragraph within a paragraph. A copy
    // made from that markup would differ, so the page must survive being written out and parsed.
    expect(parsedAgain(markup), `${story}\n(markup that a parser takes apart)`).toBe(markup);
    expect(shownIn(copy, page), story).toBe(last);

    // Counted before the stack is emptied, since this number says how many redos lead back to the
    // last page.
    const steps = undoManager.undoStack.length;
    while (undoManager.undoStack.length) performUndo();
    expect(untick(written(page.tab)), story).toBe(first);
    // Undo has to post its changes as well, so the copy is compared again after it, and once more
    // after the redos.
    expect(shownIn(copy, page), story).toBe(written(page.tab));
    for (let i = 0; i < steps; i++) performRedo();
    expect(untick(written(page.tab)), story).toBe(untick(last));
    expect(shownIn(copy, page), story).toBe(written(page.tab));
  });
}

/**
 * Pagination is installed once for the whole run, at the first seed that is shown in pages.
 */
let isPaginating = false;

function showInPages(tab: HTMLElement): void {
  if (!isPaginating) installPagination();
  isPaginating = true;
  // With border-box, a height of 140 less 20 of padding above and below leaves 100 pixels for
  // lines, so a sheet is full after a few of them.
  tab.setAttribute(
    'style',
    'box-sizing: border-box; position: relative; width: 400px; min-height: 140px; padding: 20px',
  );
  tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
}

async function takeStep({ tab, hear }: WrittenPage, random: Random): Promise<string> {
  const pick = <T>(list: readonly T[]) => list[random(list.length)]!;
  // Of eleven numbers, two place the selection, and 8 to 10 have no case and fall to the keys,
  // which are thus the most frequent step. Each case answers with a text for the log.
  switch (random(11)) {
    case 0:
    case 1:
      return placeSelection(tab, random);
    case 2: {
      const [command, value] = pick(COMMANDS);
      // The value is left out of the action when there is none, so the receiver sees no key that
      // holds undefined.
      applyToolbarAction({ command: command as CommandName, ...(value === undefined ? {} : { value }) });
      return value ? `${command} ${value}` : command;
    }
    case 3: {
      const text = pick(TEXTS);
      typeText(text);
      return text;
    }
    case 4:
      // A pause in writing is played without waiting: one half flushes the current writing, the
      // other the checkpoint of the open element. With nothing open, neither call does anything.
      if (random(2)) flushWritingNow?.();
      else if (editingElement) hooksOf(editingElement).__veskaruneCheckpointFlush?.();
      return 'pause';
    case 6: {
      const [channel, payload] = pick(MESSAGES);
      hear(channel, payload);
      return `${channel} ${JSON.stringify(payload)}`;
    }
    case 5:
      return random(2) ? paint(tab, random) : tick(tab, random);
    case 7:
      return clipboardStep(random);
    default: {
      const keys = pick(KEYS);
      await userEvent.keyboard(keys);
      return keys;
    }
  }
}

/** The look of one place goes to another, which is chosen with the pointer. */
async function paint(tab: HTMLElement, random: Random): Promise<string> {
  applyToolbarAction({ command: 'docPaintFormat', value: 'once' });
  const place = placeSelection(tab, random);
  tab.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  // Timers that the mouseup has started get their turn before the brush is put away.
  await new Promise((resolve) => setTimeout(resolve));
  // Without this, a brush that found nothing to paint could still act on the selection of a later
  // step.
  applyToolbarAction({ command: 'docPaintFormat', value: 'off' });
  return `paint ${place}`;
}

/** Ticks are no undo steps. */
function tick(tab: HTMLElement, random: Random): string {
  const rows = tab.querySelectorAll<HTMLElement>('[data-lx-list="check"] > li');
  // One more than there are rows, so random is not asked for a number out of zero. With three rows
  // the answer 3 ticks nothing, and without rows 0 does the same.
  const row = random(rows.length + 1);
  if (rows[row]) toggleChecklistItem(rows[row]);
  return `tick ${row}`;
}

/** Applies what was posted since the last call, and answers the tab as the copy has it. */
function shownIn(copy: SourceDocument, page: WrittenPage): string {
  // A new frame side for each call, so its sequence and its unplaced changes begin empty.
  const frame: FrameSide = {
    sequence: new FrameDocSeq(),
    unplaced: new Set(),
    // Reading the whole page again would put the copy right and hide a change that found no place,
    // so asking for it fails the test.
    readPage: () => {
      throw new Error('a change found no place in the copy');
    },
  };
  // splice empties the list while handing it over, so no change lands twice. Messages on other
  // channels are dropped.
  for (const { channel, payload } of page.posted.splice(0)) {
    if (channel === 'operation') landOperation(copy, payload as unknown as EditOp, frame);
    else if (channel === 'content-changed') landContentReport(copy, payload as unknown as ContentReport, frame);
  }
  return written(copy.doc.querySelector('[data-lx-doc-tab]')!);
}

/** What the author wrote: without ids and editor marks, and without the line breaks between blocks. */
function written(tab: Element): string {
  // The content of a template is inert, so pictures in it are not loaded and nothing in it runs.
  const clean = document.createElement('template');
  clean.innerHTML = stripTransientEditorChrome(tab.innerHTML).replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  // The child nodes are copied into an array first, because the live list would skip a node after
  // each removal. Blank text is dropped at the top level only, so spaces within a block still
  // count.
  for (const child of [...clean.content.childNodes]) {
    if (child instanceof Text && !child.data.trim()) child.remove();
  }
  clean.content.normalize();
  return clean.innerHTML;
}

/** Between the groups of a table, the end of a page stands by itself. */
function withoutDrawnRows(tab: Element): string {
  // Works on a clone, since the rows are still needed in the shown page. A parser puts a tbody
  // around a row that stands directly in a table, so these drawn rows would fail the comparison
  // although nobody wrote them.
  const copy = tab.cloneNode(true) as Element;
  for (const row of copy.querySelectorAll(`table > tr[${OVERLAY_ATTR}]`)) row.remove();
  return copy.outerHTML;
}

function parsedAgain(html: string): string {
  // Writes the markup into a template and reads it back, so a difference shows what the parser had
  // to move or close.
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.innerHTML;
}
