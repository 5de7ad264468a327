// Makes a stored page ready for a document frame. The file is never changed by it, and the page goes out byte for
// byte as it is stored, apart from what it needs to run here.
import { isUtf8 } from 'node:buffer';
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import { fillEquations } from '#shared/math/fill-equations.ts';
import {
  OVERLAY_ATTR,
  PREVIEW_RELAY_ATTR,
  REVISION_KIND,
  SHADOW_ROOTS_KIND,
} from '#shared/page/editor-marks.ts';
import { withoutPendingBlocks } from '#shared/page/making/pending-block.ts';
import { attributeSpans, attributeText, skipElement, TagReader } from '#shared/page/markup-tags.ts';
import { normalizeMediaApiRefs } from '#shared/page/media-references.ts';
import { markedSource } from '#shared/page/source-marks.ts';
import { NOTES_ATTR } from '#shared/page/speaker-notes.ts';
import { PRELOAD_SRC } from '#shared/shell/page-runtime-address.ts';
import { textOf } from '../workspace/file-text.ts';
import { earlyAnswers } from './early-answers.ts';
import { FONTS_AHEAD } from './fonts-ahead.ts';
import {
  blockScripts,
  ensureAudioRuntime,
  ensureDeckPlayer,
  ensureMathCss,
  ensureReactiveRuntime,
  hasEquations,
  insert,
} from './page-runtimes.ts';
import { ensureAudioPlayable } from './playable-audio.ts';
import {
  previewErrorRelayScript,
  previewEscapeRelayScript,
  previewLinkRelayScript,
  previewPlaceRelayScript,
  previewReadingRelayScript,
  previewScrollRelayScript,
} from './preview-relays.ts';
import { afterDoctype, contentStart, findRealTag, tagEnd, tagsHolding } from './real-tags.ts';

/** What the steps for forms, sounds and earlier servings look for. Most pages have none, and one look tells. */
const SPECIAL = /data-lx-(?:model|save|audio)|-preload|LXReactiveRuntime|<[aA][uU][dD][iI][oO]/;

/**
 * All that the steps look for in a page, in one look: ten times faster than one for each, and most pages have none of it. What a
 * step is to find has to be found here, too.
 */
const MARKED =
  /x-(?:equation|model|save|audio|card|booking-id)|karune-live-data|<(?:math|[sS][cC][rR][iI][pP][tT]|[aA][uU][dD][iI][oO]|[tT][eE][mM][pP][lL][aA][tT][eE])|\\[([]|\/media\/raw\//;

/**
 * Whether a page may need more than the page runtime. A text is found many times faster by a letter that is rare, so only the
 * ends of long names are looked for.
 */
function needsMore(html: string): boolean {
  return PLAYS.test(html) || ['x-model', 'x-save', 'x-audio', '/media/raw/'].some((end) => html.includes(end));
}

const PLAYS = /<(?:[sS][cC][rR][iI][pP][tT]|[aA][uU][dD][iI][oO]|[tT][eE][mM][pP][lL][aA][tT][eE])/;

/** TeX becomes elements that the file doesn't have. */
const holdsTex = (html: string) => html.includes('\\(') || html.includes('\\[');

/** What somebody sends a form with is kept, also while the page is only looked at. */
const FORM_CAPTURE = `<script src="/static/lx-form-capture.js" ${PREVIEW_RELAY_ATTR}></script>`;

/** The same where nobody's program stands around the page. */
const SITE_FORMS = `<script src="/static/lx-site-forms.js" defer ${PREVIEW_RELAY_ATTR}></script>`;

/** The program's own typefaces. Marked as the editor's, so that no page is saved with them. */
const TYPEFACES = `<link rel="stylesheet" href="/static/fonts.css" ${OVERLAY_ATTR}="typefaces">`;

const ROOTS_NOTE = `<meta ${OVERLAY_ATTR}="${SHADOW_ROOTS_KIND}">`;

export interface Serving {
  /** A service answers what the scripts of drawn blocks ask. Without one, the blocks stay as they are stored. */
  drawsBlocks?: boolean;
  /** Somebody takes what its forms are sent with, by the page's address. */
  takesAnswers?: boolean;
  /** For whoever made the page, also "live": a film speaks them. */
  keepsNotes?: boolean;
  /** Of the stored page. By this, the frame in which it is edited tells which text of the file it shows. */
  revision?: string;
}

/** "edit" serves the page with the page runtime, "live" as strangers see it; any other mode is a preview, with relays for links and errors. */
export function servedLocalHtml(
  stored: string,
  mode: string,
  { drawsBlocks, takesAnswers, keepsNotes, revision }: Serving = {},
): string {
  const told = mode === 'live' && !keepsNotes ? withoutSpeakerNotes(stored) : stored;
  const html = mode === 'edit' ? told : withoutPendingBlocks(told);
  const forms = takesAnswers && earlyAnswers(html) ? SITE_FORMS : '';
  const blocks = (drawsBlocks ? blockScripts(html) : '') + forms;
  const marked = mode === 'edit' ? markedSource(html, holdsTex(html)) : null;
  const hasRoots = mode === 'edit' && /shadowrootmode/i.test(html);
  const written = marked?.html ?? html;
  const media = normalizeMediaApiRefs(hasRoots ? withOpenRoots(written) : written);
  let page = media.html;
  const special = SPECIAL.test(page);
  if (special) {
    const reactive = ensureReactiveRuntime(page);
    if (reactive.usesRuntime) page = reactive.html;
    page = ensureAudioRuntime(page).html;
  }
  if (hasEquations(page)) page = ensureMathCss(fillEquations(page).html, EQUATION_PAGE_CSS).html;
  if (special) page = withoutPageRuntime(ensureAudioPlayable(page).html);
  return mode === 'edit'
    ? withPageRuntime(page, blocks + (hasRoots ? ROOTS_NOTE : '') + revisionNote(revision), marked?.outline)
    : mode === 'live'
      ? inHead(ensureDeckPlayer(page), earlyAnswers(page) + TYPEFACES + blocks)
      : withRelays(ensureDeckPlayer(page), blocks);
}

/** The same for the bytes of a page file; the answer is UTF-8. */
export function servedLocalBytes(...page: Parameters<typeof servedLocalPieces>): Uint8Array<ArrayBuffer> {
  return Buffer.concat(servedLocalPieces(...page));
}

/**
 * The same in pieces, for whoever sends them on. The steps only look at and add plain ASCII, so the bytes pass through them one
 * character each, which is many times faster than reading them as text. Equations are text.
 */
export function servedLocalPieces(stored: Uint8Array, mode: string, serving: Serving = {}): Uint8Array[] {
  const bytes = Buffer.from(stored.buffer, stored.byteOffset, stored.byteLength);
  if (!isUtf8(bytes)) return [Buffer.from(servedLocalHtml(textOf(bytes, 'page.html'), mode, serving))];
  const isMarked = holdsMark(bytes);
  const note = revisionNote(serving.revision);
  // All that most pages need stands in their head: the rest goes out as it came in.
  const head = mode === 'edit' && !isMarked ? headOf(bytes) : null;
  if (head !== null) return [Buffer.from(withPageRuntime(head, note), 'latin1'), bytes.subarray(head.length)];
  const plain = bytes.toString('latin1');
  if (isMarked && hasEquations(plain))
    return [Buffer.from(servedLocalHtml(bytes.toString('utf8'), mode, serving))];
  if (mode !== 'edit' || (isMarked && needsMore(plain)))
    return [Buffer.from(servedLocalHtml(plain, mode, serving), 'latin1')];
  const content = contentStart(plain);
  const blocks = isMarked && serving.drawsBlocks ? blockScripts(plain) : '';
  return [
    Buffer.from(withPageRuntime(plain.slice(0, content), blocks + note), 'latin1'),
    bytes.subarray(content),
  ];
}

/** Reads part by part: a text as long as a book takes the system ten times as long to find room for as this look takes. */
function holdsMark(bytes: Buffer): boolean {
  for (let from = 0; from < bytes.length; from += PART) {
    if (MARKED.test(bytes.toString('latin1', from, from + PART + LONGEST_MARK))) return true;
  }
  return false;
}

const PART = 128 * 1024;
const LONGEST_MARK = 'karune-live-data'.length;

/** What stands before a page's content, one character for each byte; null when that is longer than one part. */
function headOf(bytes: Buffer): string | null {
  const start = bytes.toString('latin1', 0, PART);
  const content = contentStart(start);
  // A tag at the very end may be half of another one.
  return content < start.length - '<head>'.length || start.length === bytes.length
    ? start.slice(0, content)
    : null;
}

/** A deck for strangers: its notes are for the speaker alone. */
export function withoutSpeakerNotes(html: string): string {
  if (!html.includes(NOTES_ATTR)) return html;
  const code = html.matchAll(CODE);
  let part = code.next().value;
  let page = '';
  let from = 0;
  let haveEnds = true;
  for (const { start, end } of tagsHolding(html, NOTES_ATTR)) {
    while (part && part.index + part[0].length <= start) part = code.next().value;
    if (start < from || (part && part.index <= start)) continue;
    page += html.slice(from, start);
    const notes = new TagReader(html, start);
    const notesEnd: number = haveEnds && notes.next() ? skipElement(notes) : -1;
    haveEnds = notesEnd >= 0;
    // Without an end of their own they end with their slide. Looked for only once: it may take the whole page.
    const slideEnd = haveEnds ? notesEnd : html.indexOf('</section', end);
    from = slideEnd < 0 ? html.length : slideEnd;
  }
  return page + html.slice(from);
}

/** Scripts, styles and comments may speak of notes, too. What is never closed takes the rest of the page. */
const CODE = /<!--[\s\S]*?(?:-->|$)|<(script|style)(?=[\s>])[\s\S]*?(?:<\/\1|$)/gi;

/** Whoever signs a page signs all that it shows. Of closed shadow roots, not even the page runtime could read anything. */
function withOpenRoots(html: string): string {
  const tags = new TagReader(html);
  let page = '';
  let copied = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'template') continue;
    const mode = attributeSpans(html, tags.nameEnd).find(({ name }) => name === 'shadowrootmode');
    if (!mode || !/^closed$|&/i.test(attributeText(html, mode))) continue;
    page += `${html.slice(copied, mode.start)} shadowrootmode="open"`;
    copied = mode.end;
  }
  return page + html.slice(copied);
}

/** A page may have been saved with the script that an earlier serving put in. */
function withoutPageRuntime(html: string): string {
  const page = withoutScripts(html, 'data-veskarune-preload', (opening) =>
    /\sdata-veskarune-preload(?=[\s=/>])/i.test(opening),
  );
  return withoutScripts(
    page,
    'iframe-preload.js',
    (opening, content) =>
      !content.trim() && /\ssrc\s*=\s*(?:"[^"]*iframe-preload\.js|'[^']*iframe-preload\.js)/i.test(opening),
  );
}

/** Cuts out the script elements that `isMeant` accepts; only those with this text in their opening tag are asked about. */
function withoutScripts(
  html: string,
  text: string,
  isMeant: (opening: string, content: string) => boolean,
): string {
  const closing = /<\/script\s*>/gi;
  let kept = '';
  let copied = 0;
  for (const { start, end } of tagsHolding(html, text)) {
    const opening = html.slice(start, end);
    if (start < copied || !/^<script[\s/]/i.test(opening)) continue;
    closing.lastIndex = end;
    const close = closing.exec(html);
    if (!close) break;
    if (!isMeant(opening, html.slice(end, close.index))) continue;
    kept += html.slice(copied, start);
    copied = closing.lastIndex;
  }
  return copied ? kept + html.slice(copied) : html;
}

function withPageRuntime(html: string, blocks = '', outline = ''): string {
  const script = `${FONTS_AHEAD}${outline}<script src="${PRELOAD_SRC}" data-veskarune-preload="true"></script>`;
  return inHead(html, script + TYPEFACES + blocks);
}

function revisionNote(revision: string | undefined): string {
  return revision ? `<meta ${OVERLAY_ATTR}="${REVISION_KIND}" content="${revision}">` : '';
}

function inHead(html: string, elements: string): string {
  // A script ahead of the head would run first, and could listen in on everything.
  const content = contentStart(html);
  const head = findRealTag(html.slice(0, content), 'head');
  if (head >= 0) return insert(html, tagEnd(html, head), elements);
  const root = findRealTag(html.slice(0, content), 'html');
  if (root >= 0) return insert(html, tagEnd(html, root), `<head>${elements}</head>`);
  return insert(html, afterDoctype(html), elements);
}

function withRelays(html: string, blocks: string): string {
  const end = html.indexOf('</body>');
  const relays = [
    previewErrorRelayScript(''),
    previewLinkRelayScript(''),
    previewReadingRelayScript(''),
    previewEscapeRelayScript(''),
    previewScrollRelayScript(''),
    // It says that the page is here: the others listen by then.
    previewPlaceRelayScript(''),
    /<form[\s>]/i.test(html) ? FORM_CAPTURE : '',
  ].join('');
  return inHead(insert(html, end >= 0 ? end : html.length, relays), earlyAnswers(html) + TYPEFACES + blocks);
}
