/**
 * Signature lines in an open document. A click on one, or the bar, asks the shell for its signing sheet, with everything that it takes
 * to sign or to check; the shell answers with a command that signs the line or takes the signature off.
 */
import {
  buildSignatureBlockWith,
  SIGN_H,
  SIGN_W,
  SIGNATURE_ATTR,
  SIGNATURE_BELOW_ATTR,
  SIGNATURE_MARK_ATTR,
  SIGNATURE_NAME_ATTR,
  SIGNATURE_ROLE_ATTR,
  SIGNED_ATTRS,
  type SignatureWriter,
} from '#shared/documents/signature-line.ts';
import { documentLines, type TabReader } from '#shared/documents/signed-words.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { OVERLAY_ATTR, SHADOW_ROOTS_KIND, SHOWN_NUMBER_ATTR } from '#shared/page/editor-marks.ts';
import { cleanText, NAME_MAX, SHA256_RE } from '#shared/page/signature-request.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { whenParsed } from '../../core/hygiene/page-watch.ts';
import {
  assignIdsToDescendants,
  getOrAssignElementId,
  lastingSelector,
} from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { playSignature, signatureEditorCss } from './signature-drawing.ts';
import { wordsInStyles } from './words-in-styles.ts';

/**
 * Signing and unsigning share one handler, which tells them apart by the command's name. Opening
 * the sheet changes no signature and takes a bare selector, not JSON.
 */
export const SIGNATURE_COMMANDS: ToolbarCommands = {
  applySignature: handleDocSignature,
  removeSignature: handleDocSignature,
  openSignature: ({ value = '' }) => {
    const block = elementAt(value)?.closest(LINE);
    if (block) openSignatureSheet(block);
  },
};

/**
 * Arms the hints, the note of disguised words and the click on a line. It has to run early: what
 * the page itself marks as the runtime's can be told apart only until the runtime adds its own
 * parts.
 */
export function installSigning(): void {
  const showHints = () => {
    try {
      chromeStyle(
        'lx-signature-css',
        'doc-signature-css',
        signatureEditorCss(tr('toolDialogs.signature.hint')),
      );
    } catch (error) {
      console.warn('[signature] not armed on load', String(error).slice(0, 120));
    }
  };
  whenParsed(showHints);
  // While the page loads, the first change of `readyState` is the moment when all markup is
  // parsed. `once` keeps the later change to "complete" from looking again, when parts of the
  // runtime could be taken for the page's.
  if (document.readyState !== 'loading') noteDisguised(document);
  else document.addEventListener('readystatechange', () => noteDisguised(document), { once: true });
  // Only kept here. It is parsed when a fingerprint is next asked for.
  onHostMessage('set-content', (html) => {
    newest = html;
  });
  // The translations come later.
  onHostMessage('set-i18n', () => queueMicrotask(showHints));
  // Ahead of whoever keeps clicks on the page to themselves.
  document.addEventListener(
    'click',
    ({ target }) => {
      // A click may land on any part of the line, so the figure is looked for upwards. Clicks on
      // the runtime's own parts inside it are left to those.
      const block = elementOf(target)?.closest(LINE);
      if (block && !isOverlayElement(target)) openSignatureSheet(block);
    },
    true,
  );
}

/** A new, unsigned line. */
export function buildSignatureBlock(
  doc: Document,
  role: string,
  word = tr('toolDialogs.signature.word'),
): HTMLElement {
  return buildSignatureBlockWith(domSignatureWriter(doc), role, word) as HTMLElement;
}

/** Makes a signed line unsigned again. It keeps its id and its role. */
export function clearSignature(block: Element, word = tr('toolDialogs.signature.word')): void {
  // The fresh line only lends its children. The figure itself stays in place, so whoever holds it,
  // and every attribute that isn't about the signature, survives.
  const fresh = buildSignatureBlock(block.ownerDocument, block.getAttribute(SIGNATURE_ROLE_ATTR) ?? '', word);
  for (const name of Object.values(SIGNED_ATTRS)) block.removeAttribute(name);
  block.replaceChildren(...fresh.childNodes);
}

/** SHA-256 of the mark; null when there is none. */
export async function signatureMarkDigest(block: Element): Promise<string | null> {
  // A picture is digested by its address as written, a drawing by the JSON list of its strokes.
  // The list keeps the borders between strokes: ["M0 0", "L1 1"] and ["M0 0L1 1"] give different
  // digests.
  const mark = block.querySelector(`[${SIGNATURE_MARK_ATTR}]`);
  const image = mark?.querySelector('img');
  if (image) return sha256(image.getAttribute('src') ?? '');
  const paths = [...(mark?.querySelectorAll('path') ?? [])].map((path) => path.getAttribute('d') ?? '');
  return paths.length ? sha256(JSON.stringify(paths)) : null;
}

/**
 * Collects what the sheet needs and posts it once both digests are there. The selector, the id and
 * the read-only state are those of the moment of the call; the role, the name and the saved
 * signature are read from the line after the wait.
 */
export function openSignatureSheet(block: Element): void {
  const selector = lastingSelector(block);
  const blockId = getOrAssignElementId(block);
  const readOnly = blockedByReadOnly();
  // Signing would do so right after, and the document would no longer say what was signed.
  if (!block.hasAttribute(SIGNED_ATTRS.id)) documents.listHeadingsNow();
  // The words are gathered during this call, after the headings were listed, and only the hashing
  // is waited for. Edits that follow don't get into this fingerprint.
  Promise.all([documentFingerprint(), signatureMarkDigest(block)]).then(
    ([fingerprint, markDigest]) => {
      // The second callback of the same `then` doesn't hear of errors thrown in the first, so this
      // one catches its own.
      try {
        const name = block.querySelector(`[${SIGNATURE_NAME_ATTR}]`)?.textContent?.trim() ?? '';
        postToHost('doc:ui', {
          open: 'signature',
          signature: {
            selector,
            blockId,
            role: block.getAttribute(SIGNATURE_ROLE_ATTR) ?? '',
            id: block.getAttribute(SIGNED_ATTRS.id),
            signedAt: block.getAttribute(SIGNED_ATTRS.at),
            method: block.getAttribute(SIGNED_ATTRS.method),
            savedFingerprint: block.getAttribute(SIGNED_ATTRS.document),
            fingerprint,
            name,
            markDigest,
            readOnly,
          },
        });
      } catch (error) {
        console.warn('[signature] sheet not opened', String(error).slice(0, 120));
      }
    },
    (error) => console.warn('[signature] fingerprint failed', String(error).slice(0, 120)),
  );
}

/** Signs the line that the command names, or takes its signature off. */
export function handleDocSignature({ command, value = '' }: ToolbarAction): void {
  // Everything is checked before the document is touched: the JSON, the line, then the signature.
  // Each failure warns and leaves the page as it was.
  const payload = readPayload(value);
  if (!payload) {
    console.warn('[signature] bad payload');
    return;
  }
  const block = elementAt(String(payload.selector ?? ''))?.closest<HTMLElement>(LINE);
  if (!block) {
    console.warn('[signature] block not found');
    return;
  }
  const signs = command === 'applySignature';
  // Taking a signature off needs the selector alone, so the other fields are read only for
  // signing.
  const signature = signs ? readSignature(payload) : null;
  if (signs && !signature) {
    console.warn('[signature] payload refused');
    return;
  }
  const changed = runDocumentTool((host) => {
    // The markup from before serves twice: to see whether anything changed, and as the state that
    // the undo step goes back to.
    const before = block.outerHTML;
    if (signature) sign(block, signature);
    else if (block.hasAttribute(SIGNED_ATTRS.id)) clearSignature(block);
    // New children get their ids before the comparison and the commit, so the step in the history
    // holds them too.
    assignIdsToDescendants(block);
    // Unsigning a line that is unsigned, with ids on all its parts, ends here without an undo
    // step.
    if (block.outerHTML === before) return false;
    host.commit([{ el: block, before }], signs ? 'Sign' : 'Remove signature');
    return true;
  });
  if (!changed) return;
  // Only a new signature is played. Pages are laid out again in both cases, as both exchange the
  // content of the line.
  if (signs) {
    deselectElement();
    playSignature(block);
  }
  documents.schedulePagination();
}

/**
 * Used with `closest`, so a selector or a click that meets an inner part still leads to the whole
 * line.
 */
const LINE = `figure[${SIGNATURE_ATTR}]`;

/**
 * A payload that has passed `readSignature`. `sign` writes it into the page without checking
 * again, so it should come from nowhere else.
 */
interface Signature {
  id: string;
  signedAt: string;
  method: 'draw' | 'type';
  documentSha256: string;
  name: string;
  /** The address of a PNG, or the strokes of a drawing. */
  mark: string | string[];
}

/**
 * Broken JSON, numbers, strings and `null` all give null; `null` needs its own test because its
 * `typeof` is "object". The fields stay unknown and are checked by whoever reads them.
 */
function readPayload(value: string): Record<string, unknown> | null {
  try {
    const payload: unknown = JSON.parse(value);
    return typeof payload === 'object' && payload !== null ? (payload as Record<string, unknown>) : null;
  } catch {
    return null;
  }
}

/** Null when anything is missing or could be more than a signature. */
function readSignature(payload: Record<string, unknown>): Signature | null {
  const { id, signedAt, method, documentSha256, image, paths } = payload;
  const name = cleanText(payload.name, NAME_MAX, true);
  // The length is compared first, so the pattern never runs over an overlong string.
  const isImage = typeof image === 'string' && image.length <= LONGEST_MARK && PNG.test(image);
  // An empty list is no drawing, and one bad stroke spoils the whole list.
  const isDrawing = Array.isArray(paths) && paths.length > 0 && paths.every(isPath);
  const isRecorded =
    typeof id === 'string' &&
    /^[\w.:-]{1,200}$/.test(id) &&
    typeof signedAt === 'string' &&
    !Number.isNaN(Date.parse(signedAt)) &&
    typeof documentSha256 === 'string' &&
    SHA256_RE.test(documentSha256);
  if (!isRecorded || !name.ok || !name.text || (method !== 'draw' && method !== 'type')) return null;
  // Exactly one mark is needed. A good picture with good paths compares true with true, no usable
  // mark at all false with false, and both are refused.
  if (isImage === isDrawing) return null;
  return { id, signedAt, method, documentSha256, name: name.text, mark: isImage ? image : (paths as string[]) };
}

/**
 * Anchored at both ends, so the address can hold nothing but base64 data. An address on the web
 * doesn't match and would never be loaded.
 */
const PNG = /^data:image\/png;base64,[A-Za-z0-9+/]+={0,2}$/;
/**
 * In characters, for the address of a picture and for each single stroke.
 */
const LONGEST_MARK = 1_000_000;

/**
 * A stroke starts with a capital M, followed by at least one digit, space, dot, comma, minus or
 * path letter. Quotes and angle brackets can't occur, and neither can exponents: "M1e3 0" is
 * refused.
 */
function isPath(path: unknown): boolean {
  return (
    typeof path === 'string' && path.length <= LONGEST_MARK && /^M[\d\s.,MLQCHVSTAZmlqchvstaz-]+$/.test(path)
  );
}

function sign(block: HTMLElement, { id, signedAt, method, documentSha256, name, mark }: Signature): void {
  // Clearing first also serves a line that is signed already: the old mark goes, and the places
  // for name and mark that are filled below are there again.
  clearSignature(block);
  block.setAttribute(SIGNED_ATTRS.id, id);
  block.setAttribute(SIGNED_ATTRS.at, signedAt);
  block.setAttribute(SIGNED_ATTRS.method, method);
  block.setAttribute(SIGNED_ATTRS.document, documentSha256);
  block.querySelector(`[${SIGNATURE_NAME_ATTR}]`)!.textContent = name;
  // The role moves down as the name takes its place: "Tenant" above "Signature" becomes "Ann Lee"
  // above "Tenant".
  const below = block.querySelector(`[${SIGNATURE_BELOW_ATTR}]`);
  if (below) below.textContent = block.getAttribute(SIGNATURE_ROLE_ATTR);
  const drawn = typeof mark === 'string' ? pictureOf(mark, name) : drawingOf(mark, name);
  block.querySelector(`[${SIGNATURE_MARK_ATTR}]`)!.append(drawn);
}

function pictureOf(src: string, name: string): Element {
  const picture = document.createElement('img');
  picture.src = src;
  picture.alt = name;
  picture.style.cssText = 'display: block; max-width: 100%; height: 100%; margin: 0;';
  return picture;
}

function drawingOf(paths: readonly string[], name: string): Element {
  // Elements made without the SVG namespace would stand in the page but draw nothing.
  const make = (tag: string, attributes: Record<string, string>) => {
    const el = document.createElementNS('http://www.w3.org/2000/svg', tag);
    for (const [attribute, value] of Object.entries(attributes)) el.setAttribute(attribute, value);
    return el;
  };
  // Strokes are in units of a box of SIGN_W by SIGN_H, which scales as a whole to the space it
  // gets and stays at its left and lower edge.
  const drawing = make('svg', {
    viewBox: `0 0 ${SIGN_W} ${SIGN_H}`,
    preserveAspectRatio: 'xMinYMax meet',
    role: 'img',
    'aria-label': name,
    style: 'display: block; width: 100%; height: 100%;',
    fill: 'none',
    stroke: '#111113',
    'stroke-width': '2.2',
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
  });
  // One path for each stroke, in the given order, since `signatureMarkDigest` reads them back in
  // document order.
  drawing.append(...paths.map((d) => make('path', { d })));
  return drawing;
}

function domSignatureWriter(doc: Document): SignatureWriter<Element> {
  return {
    createElement: (tag) => doc.createElement(tag),
    setAttribute: (el, name, value) => el.setAttribute(name, value),
    setText: (el, text) => {
      el.textContent = text;
    },
    append: (parent, ...children) => parent.append(...children),
  };
}

/**
 * Lets the shared reader of words walk real nodes. `noteDisguised` builds its own readers on top
 * of this one.
 */
const DOM_READER: TabReader<Node> = {
  isText: (node) => node instanceof Text,
  textOf: (node) => (node as Text).data,
  isElement: (node) => node instanceof Element,
  attribute: (node, name) => (node as Element).getAttribute(name),
  tagName: (node) => (node as Element).localName,
  children: (node) => node.childNodes,
};

/** SHA-256 of everything that is written in the document now. */
function documentFingerprint(): Promise<string> {
  // A page that came by message is looked at once, and parsed only if its HTML could hold
  // disguised words. Otherwise the notes of the page before are emptied, or they would count for
  // this one.
  if (newest !== null) {
    if (MAY_DISGUISE.test(newest)) readParsedHtml(newest, noteDisguised);
    else [disguised, disguisedParts] = ['', []];
    newest = null;
  }
  // Without marked tabs the whole root is read as one, and without a marked root the body is.
  const root = document.querySelector('[data-lx-doc]') ?? document.body;
  const tabs = [...root.querySelectorAll(DOC_TAB)];
  const words = documentLines<Node>(tabs.length ? tabs : [root], document.body, DOM_READER);
  // `disguised` brings its own line breaks, and empty parts are dropped. A page with neither kind
  // of hidden words is therefore hashed by its plain lines alone.
  return sha256([words + disguised, wordsInStyles(document, disguisedParts)].filter(Boolean).join('\n'));
}

/**
 * What everybody sees, and a look at the page's elements doesn't find: what the page itself gives out as the runtime's, and what it keeps in
 * shadow roots. Empty for a page without such words.
 */
let disguised = '';
/**
 * The same parts as elements, for the words that styles take from their attributes.
 */
let disguisedParts: readonly Element[] = [];
/** A version of the page that has come since, and wasn't looked at yet: hardly anybody signs. */
let newest: string | null = null;
/**
 * Ignores case, as attribute names in HTML may be written in either. A match in mere text costs
 * one parse and changes nothing else.
 */
const MAY_DISGUISE = new RegExp(`${OVERLAY_ATTR}|${SHOWN_NUMBER_ATTR}|shadowrootmode`, 'i');

/** To be called before the runtime adds anything of its own. */
function noteDisguised(doc: Document): void {
  const { body } = doc;
  const marked = `[${OVERLAY_ATTR}]`;
  // Only the outermost, as reading one includes those inside it, and their words would count
  // twice.
  const outermost = [...(body?.querySelectorAll(marked) ?? [])].filter(
    (el) => !el.parentElement!.closest(marked),
  );
  const parts = body?.matches(marked) ? [...body.childNodes] : outermost;
  disguisedParts = [...(body?.querySelectorAll(`${marked}, ${marked} *`) ?? [])];
  const read: TabReader<Node> = {
    ...DOM_READER,
    // With the mark hidden, the reader meets these parts as ordinary elements.
    attribute: (node, name) => (name === OVERLAY_ATTR ? null : DOM_READER.attribute(node, name)),
    // Below the body only the marked parts are shown to the reader; the rest is in the plain lines
    // already.
    children: (node) => (node === body ? parts : node.childNodes),
  };
  const withRoots = {
    ...read,
    // A root inside another root is reached here, since `querySelectorAll` doesn't look into
    // either.
    children: (node: Node) => [...(shadowOf(node)?.childNodes ?? []), ...node.childNodes],
  };
  const said = [
    ...(parts.length ? [documentLines<Node>([], body, read)] : []),
    ...shadowsIn(doc).map((root) => documentLines<Node>([], root, withRoots)),
    ...Array.from(doc.querySelectorAll(`[${SHOWN_NUMBER_ATTR}]`), (el) => el.getAttribute(SHOWN_NUMBER_ATTR)),
  ];
  disguised = said
    .filter(Boolean)
    .map((words) => `\n${words}`)
    .join('');
}

/** Those that came with the markup. A page that is only parsed keeps them in templates. */
function shadowsIn(doc: Document): DocumentFragment[] {
  // In the live page the search through all elements is made only if a note says that there are
  // roots. In a parsed one the templates themselves point to their hosts.
  const hosts =
    doc === document
      ? doc.querySelector(ROOTS_NOTE) && [...doc.querySelectorAll('*')].filter((el) => el.shadowRoot)
      : Array.from(doc.querySelectorAll(SHADOW), (template) => template.parentElement!);
  return hosts?.flatMap((host) => shadowOf(host) ?? []) ?? [];
}

/** Elements that scripts have defined write in theirs whatever they want. */
function shadowOf(node: Node): DocumentFragment | null {
  if (!(node instanceof Element) || customElements.get(node.localName)) return null;
  const template = [...node.children].find((child) => child.matches(SHADOW)) as HTMLTemplateElement | undefined;
  // The live root comes first; a parsed page has only the content of the template.
  return node.shadowRoot ?? template?.content ?? null;
}

const SHADOW = 'template[shadowrootmode]';
const ROOTS_NOTE = `[${OVERLAY_ATTR}="${SHADOW_ROOTS_KIND}"]`;

async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  // Two digits for each byte, 10 as "0a", so the result always has 64 characters.
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
