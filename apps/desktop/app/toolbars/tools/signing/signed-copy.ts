// A signed line as the shell's own copy of the page has it. The page says the same of itself, and its scripts can say whatever they want.
import { SIGNATURE_MARK_ATTR, SIGNATURE_NAME_ATTR, SIGNED_ATTRS } from '#shared/documents/signature-line.ts';
import { documentLines, type TabReader } from '#shared/documents/signed-words.ts';
import type { SignatureSheetRequest } from '#shared/frame/doc-ui-message.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { OVERLAY_ATTR, SHOWN_NUMBER_ATTR } from '#shared/page/editor-marks.ts';
import type { SignatureRecord } from '#shared/page/signature-request.ts';
import { isProgramType } from '#shared/page/source-marks.ts';

type Signed = Pick<SignatureSheetRequest, 'name' | 'markDigest' | 'savedFingerprint' | 'fingerprint'>;

/**
 * What is checked against the record of a signing. The page's own word for its text is the best one, as it also counts what only an open
 * page can tell, such as words in its styles. Where anything can run in the page, its copy has to say what was signed, too, and whoever
 * asks is told that other words may be shown.
 */
export async function signedNow(
  html: string,
  ask: SignatureSheetRequest,
  record: SignatureRecord | null,
): Promise<Signed & { canRun: boolean }> {
  const { words, hidesWords, canRun, mark, ...line } = readParsedHtml(html, (doc) => readCopy(doc, ask.id!));
  const fingerprint = hidesWords ? '' : await sha256(words);
  const isBelieved = !canRun || fingerprint === record?.documentSha256;
  return {
    ...line,
    canRun,
    markDigest: mark === null ? null : await sha256(mark),
    fingerprint: isBelieved ? ask.fingerprint : fingerprint,
  };
}

function readCopy(doc: Document, id: string) {
  const root = doc.querySelector('[data-lx-doc]') ?? doc.body;
  const tabs = [...root.querySelectorAll('[data-lx-doc-tab]')];
  const line = doc.querySelector(`[${SIGNED_ATTRS.id}="${CSS.escape(id)}"]`);
  const mark = line?.querySelector(`[${SIGNATURE_MARK_ATTR}]`);
  const picture = mark?.querySelector('img');
  const paths = Array.from(mark?.querySelectorAll('path') ?? [], (path) => path.getAttribute('d') ?? '');
  return {
    words: documentLines<Node>(tabs.length ? tabs : [root], doc.body, READER),
    name: line?.querySelector(`[${SIGNATURE_NAME_ATTR}]`)?.textContent?.trim() ?? '',
    mark: picture ? (picture.getAttribute('src') ?? '') : paths.length ? JSON.stringify(paths) : null,
    savedFingerprint: line?.getAttribute(SIGNED_ATTRS.document) ?? null,
    // What the copy's words leave out, as if the runtime had written it.
    hidesWords: doc.body.querySelector(`[${OVERLAY_ATTR}], [${SHOWN_NUMBER_ATTR}], ${SHADOW}`) !== null,
    canRun: holdsCode(doc),
  };
}

const SHADOW = 'template[shadowrootmode]';

/**
 * The program's own scripts lie below "/static/". A form or a refresh puts another page in the place of this one, and an import map another
 * script in that of the program's.
 */
function holdsCode(doc: Document): boolean {
  if (doc.querySelector('iframe[srcdoc], base, meta[http-equiv="refresh" i], form[action], svg script'))
    return true;
  const isForeign = (script: HTMLScriptElement) => isProgramType(script.type) && !isOwnScript(script);
  if ([...doc.scripts].some((script) => isForeign(script) || /importmap/i.test(script.type))) return true;
  return [...doc.querySelectorAll('*')].some((el) =>
    Array.from(el.attributes).some(({ name, value }) => /^on/i.test(name) || SCRIPT_ADDRESS.test(value)),
  );
}

/** As browsers read its address: "/static/../rent.js" lies elsewhere. */
function isOwnScript(script: Element): boolean {
  const written = script.getAttribute('src') ?? '';
  const address = URL.parse(written, location.origin);
  return (
    /^\/static\//.test(written) && address?.origin === location.origin && /^\/static\//.test(address.pathname)
  );
}

/** Browsers read over the spaces in it. */
const SCRIPT_ADDRESS = /^\W*j\s*a\s*v\s*a\s*s\s*c\s*r\s*i\s*p\s*t\s*:/i;

const READER: TabReader<Node> = {
  isText: (node) => node.nodeType === Node.TEXT_NODE,
  textOf: (node) => (node as Text).data,
  isElement: (node) => node.nodeType === Node.ELEMENT_NODE,
  attribute: (node, name) => (node as Element).getAttribute(name),
  tagName: (node) => (node as Element).localName,
  children: (node) => node.childNodes,
};

async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return new Uint8Array(digest).toHex();
}
