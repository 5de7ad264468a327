/**
 * What stands in a document's text as a thing of its own: pictures, players, drawings. It can stand in a line, have the
 * text flow around it, or keep its own room; a picture in a line goes where the line is aligned.
 */
import { CAPTION_ATTR } from '#shared/documents/document-markup.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { DOC_DEFAULTS, DOC_OBJECT_ALIGNS, DOC_OBJECT_FLOWS } from '#shared/page/format/document-values.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt } from '../../editing/blocks/chosen-blocks.ts';
import { setAttrs } from '../../editing/document-tools/attribute-changes.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { caretInTab } from '../../editing/session/document-places.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';

type Align = (typeof DOC_OBJECT_ALIGNS)[number];

/** Whether the element belongs to the document's own structure, which nobody drags about like a figure. */
export function isDocumentStructure(el: Element): boolean {
  return el.matches(STRUCTURE);
}

/** Marks a new element of a document that is an object, so that it is taken whole. */
export function markDocObjectInsert(el: HTMLElement): void {
  if (el.parentElement?.matches(DOC_TAB) && el.matches(OBJECTS)) el.setAttribute('data-lx-object', '');
}

/** How a picture stands on its line; nothing for anything else. */
export function docAlignOf(el: Element): Align | undefined {
  const line = lineOf(el);
  if (!line) return undefined;
  const { textAlign, direction } = getComputedStyle(line);
  const isRtl = direction === 'rtl';
  if (/center/.test(textAlign)) return 'center';
  if (/right/.test(textAlign) || (textAlign === 'end' && !isRtl) || (textAlign === 'start' && isRtl))
    return 'right';
  return 'left';
}

/** "docObjectFlow": the command names the object, or means the selected one. */
export function setObjectFlow({ value, target }: ToolbarAction): void {
  const flow = DOC_OBJECT_FLOWS.find((name) => name === value);
  const chosen = chosenObject(target);
  if (!flow || !chosen) return;
  const object = chosen.closest<HTMLElement>('[data-lx-object], figure') ?? chosen;
  setAttrs([[object, 'data-lx-flow', flow === DOC_DEFAULTS.objectFlow ? null : flow]], 'Text flow');
}

/** "docObjectAlign". */
export function setObjectAlign({ value, target }: ToolbarAction): void {
  const align = DOC_OBJECT_ALIGNS.find((name) => name === value);
  const line = lineOf(chosenObject(target));
  if (!align || !line) return;
  runDocumentTool((host) => {
    const before = line.outerHTML;
    line.style.textAlign = align === 'left' ? '' : align;
    dropEmptyStyle(line);
    if (line.outerHTML !== before) host.commit([{ el: line, before }], 'Align');
  });
}

/** A control in the text whose words can be written in. */
export function isWordsControl(el: Element): boolean {
  return el.matches(WORDS_CONTROLS) && el.closest(DOC_TAB) !== null && /\S/.test(el.textContent ?? '');
}

const STRUCTURE =
  '[data-lx-doc], [data-lx-doc-tab], [data-lx-doc-nav], [data-lx-doc-header], [data-lx-doc-footer], [data-lx-doc-columns], ' +
  'nav[data-lx-toc], [data-lx-footnotes], [data-lx-fn-note], [data-lx-break]';
const OBJECTS =
  'figure, video, audio, iframe, svg, canvas, [data-veskarune-embed], [data-veskarune-audio], [data-lx-stage], ' +
  '[data-lumivex-card], [data-veskarune-live-data]';
const PICTURES = 'img, picture, video';
const WORDS_CONTROLS = 'button, summary, [role="button"]';

function chosenObject(target: string | undefined): HTMLElement | null {
  const named = target ? elementAt(target) : selectedElement;
  if (named?.closest(DOC_TAB) && !named.matches(DOC_TAB)) return named as HTMLElement;
  // A picture in the text is selected like a letter.
  const range = caretInTab();
  const letter = range?.startContainer.childNodes[range.startOffset];
  return letter instanceof HTMLElement && letter.matches(PICTURES) ? letter : null;
}

function lineOf(el: Element | null): HTMLElement | null {
  const picture = el?.matches(PICTURES) ? el : el?.querySelector(`:scope > :is(${PICTURES})`);
  const line = picture?.closest<HTMLElement>(
    `p, li, td, th, figure, h1, h2, h3, h4, h5, h6, blockquote, [${CAPTION_ATTR}]`,
  );
  return line?.closest(DOC_TAB) ? line : null;
}
