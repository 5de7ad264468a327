// What the editor puts on a page while it is open, and how to tell it from what the author wrote. None of it is
// ever saved, but for the element ids.
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '../sheets/pad-marks.ts';
import { ELEMENT_ID_ATTRS } from './element-id.ts';
import { attributeSpans, TagReader } from './markup-tags.ts';

/** Every element that the runtime adds to a page carries this, with the element's kind as its value. */
export const OVERLAY_ATTR = 'data-veskarune-overlay';

/** Attributes that begin so are the runtime's own state on authored elements. */
export const RUNTIME_ATTR_PREFIX = 'data-lxp-';

/** Noted on a block of a document for as long as it is laid out in some way. They say nothing else, and go without a trace. */
export const LAYOUT_NOTES = {
  awake: `${RUNTIME_ATTR_PREFIX}awake`,
  held: `${RUNTIME_ATTR_PREFIX}held`,
  cut: `${RUNTIME_ATTR_PREFIX}cut`,
  counted: `${RUNTIME_ATTR_PREFIX}counted`,
  styled: `${RUNTIME_ATTR_PREFIX}styled`,
  beside: `${RUNTIME_ATTR_PREFIX}beside`,
} as const;
export const EDITOR_ATTR_PREFIX = 'data-lx-editor-';

/** Of the element in the head of a page whose markup brings shadow roots: nobody has to look for some in all others. */
export const SHADOW_ROOTS_KIND = 'shadow-roots';
/** Of the element in the head that names the revision of the file from which the page was served. */
export const REVISION_KIND = 'revision';

/** What a page number in a header or footer shows in place of its text, which is that of the file. */
export const SHOWN_NUMBER_ATTR = `${RUNTIME_ATTR_PREFIX}shown-number`;

/** On a wrapper that the runtime puts around authored content to fit a text into its box. */
export const FIT_WRAPPER_ATTR = 'data-lxp-fit';

/** On a mark around words that "find in page" has found. */
export const FIND_MARK_ATTR = 'data-lxp-find';

/** The class of the element that is being typed in. */
export const EDITING_CLASS = 'editing-active';
/** The class of a placeholder that was just jumped to. */
export const FLASH_CLASS = 'veskarune-placeholder-flash';

/** On the script that loads the page runtime, and on what it brings along for embedded pages. */
export const PRELOAD_ATTR = 'data-veskarune-preload';
export const EMBED_RUNTIME_ATTR = 'data-veskarune-embed-runtime';
/** On the two small scripts that a page gets when it is served as a preview. */
export const PREVIEW_RELAY_ATTR = 'data-veskarune-relay';
/** On a drawing that is open, and what its style attribute said before it was opened. */
export const DRAW_EDIT_ATTR = 'data-lx-draw-edit';
export const DRAW_PREV_STYLE_ATTR = 'data-lx-draw-prev-style';
/** On a cell of a sheet while something is typed into it: what it holds for everybody else until that is done. */
export const ENTERING_ATTR = 'data-lxp-entering';
/** On the page's root while words are pressed. */
export const PRESSING_ATTR = 'data-lx-pressing';
/** On a picture that is still on its way to the workspace. */
export const UPLOADING_ATTR = 'data-lxp-uploading';

/** Selects the elements that are taken out whole before a page leaves the frame or is saved. */
export const STRIPPED_ON_SAVE = [
  `[${OVERLAY_ATTR}]`,
  `script[${PRELOAD_ATTR}]`,
  `script[${PREVIEW_RELAY_ATTR}]`,
  `[${EMBED_RUNTIME_ATTR}]`,
  `img[${UPLOADING_ATTR}]`,
  `[${SHEET_PAD_ATTR}]`,
  `[${SHEET_PADCOL_ATTR}]`,
].join(',');

/**
 * What pages say with names that look like the editor's own: embedded media, a form's answers, live data and drawn
 * shapes. All of it is authored and saved.
 */
const AUTHORED_ATTRS = new Set([
  'data-veskarune-embed',
  'data-veskarune-embed-width',
  'data-veskarune-embed-height',
  'data-veskarune-embed-version',
  'data-veskarune-audio',
  'data-veskarune-reactive-status',
  'data-veskarune-live-data',
  'data-veskarune-data-view',
  'data-veskarune-shape',
  'data-veska-rune-redirect',
  'data-veska-rune-no-capture',
]);

/** Marks that earlier versions of the editor left on authored elements. */
const OLDER_MARKS = new Set(['data-push-history', 'data-undo-debug', 'data-lx-affordance']);

/**
 * Whether the attribute is the editor's own on an authored element. Element ids are not: they are saved. An author
 * may have written `contenteditable="false"`, so whoever cleans markup also looks at the value of that one.
 */
export function isChromeAttrName(name: string): boolean {
  return (
    name === 'contenteditable' ||
    name.startsWith(RUNTIME_ATTR_PREFIX) ||
    name.startsWith(EDITOR_ATTR_PREFIX) ||
    OLDER_MARKS.has(name) ||
    name === DRAW_EDIT_ATTR ||
    name === PRESSING_ATTR ||
    name === DRAW_PREV_STYLE_ATTR ||
    (isEditorsOwnName(name) && !isElementIdAttr(name))
  );
}

/** Whether the attribute, element ids included, tells nothing about what the author wrote. */
export function isEditorStateAttr(name: string): boolean {
  return (
    name === 'contenteditable' ||
    name === 'data-push-history' ||
    name === 'data-undo-debug' ||
    isEditorsOwnName(name) ||
    name.startsWith('data-lumivex-ele') ||
    name.startsWith(EDITOR_ATTR_PREFIX) ||
    name.startsWith(RUNTIME_ATTR_PREFIX) ||
    name.endsWith('-ele-id')
  );
}

function isEditorsOwnName(name: string): boolean {
  return (name.startsWith('data-veskarune') || name.startsWith('data-veska-rune')) && !AUTHORED_ATTRS.has(name);
}

export function isElementIdAttr(name: string): boolean {
  return (ELEMENT_ID_ATTRS as readonly string[]).includes(name);
}

/** A page's text without editor state, so that two saves of an unchanged page compare equal line by line. */
export function stripVolatileEditorAttrs(html: string): string {
  return withoutAttributes(html, isEditorStateAttr);
}

/** A page's text without element ids. */
export function stripElementIdAttrs(html: string): string {
  return withoutAttributes(html, isElementIdAttr);
}

function withoutAttributes(html: string, isUnwanted: (name: string) => boolean): string {
  const tags = new TagReader(html);
  let kept = '';
  let from = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.end - tags.nameEnd < 2) continue;
    for (const attribute of attributeSpans(html, tags.nameEnd)) {
      if (!isUnwanted(attribute.name)) continue;
      kept += html.slice(from, attribute.start);
      from = attribute.end;
    }
  }
  return from ? kept + html.slice(from) : html;
}
