// The scripts and styles that a page's own elements need: forms and quizzes, recorders, equations. Pages are stored
// without them and get them when they are served. Nothing is added twice.
import { bootsDataRuntime, LX_RUNTIME_LIB_SRCS } from '#shared/documents/form-markup.ts';
import { DRAWN_BLOCKS } from '#shared/page/drawn-blocks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { afterDoctype, tagEnd, tagsHolding } from './real-tags.ts';

/** Of one tag. */
export const RUNTIME_LIB_STRIP_RE =
  /^<script\b[^>]*\ssrc\s*=\s*(["'])\/static\/lx-reactive-runtime(?:\.v\d+)?(?:\.min)?\.js\1[^>]*>/i;

export const AUDIO_RUNTIME_SCRIPTS = ['/static/lx-audio-runtime.js'];

const REACTIVE_MARKER = /\sdata-lx-(?:model|save)(?=[\s=/>])/i;
const RECORDER = /\sdata-lx-audio\s*=\s*["']?record\b/i;

export function ensureReactiveRuntime(html: unknown): { html: string; usesRuntime: boolean } {
  if (typeof html !== 'string') return { html: '', usesRuntime: false };
  const boots = html.includes('LXReactiveRuntime') && bootsDataRuntime(html);
  const uses = boots || ['data-lx-model', 'data-lx-save'].some((name) => hasTag(html, name, REACTIVE_MARKER));
  if (!uses) return { html, usesRuntime: false };
  if (html.includes('lx-reactive-runtime') && hasScript(html, (tag) => RUNTIME_LIB_STRIP_RE.test(tag)))
    return { html, usesRuntime: true };
  const scripts = LX_RUNTIME_LIB_SRCS.map((src) => `<script src="${src}"></script>`).join('');
  const head = html.indexOf('</head>');
  const body = html.indexOf('<body>');
  const at = head >= 0 ? head : body >= 0 ? body + '<body>'.length : afterDoctype(html);
  return { html: insert(html, at, scripts), usesRuntime: true };
}

export function ensureAudioRuntime(html: string): { html: string; needed: boolean; injected: boolean } {
  const needed = hasTag(html, 'data-lx-audio', RECORDER);
  if (!needed || html.includes('/static/lx-audio-runtime')) return { html, needed, injected: false };
  const scripts = AUDIO_RUNTIME_SCRIPTS.map((src) => `<script src="${src}" defer></script>`).join('');
  const at = [/<\/head>/i, /<\/body>/i].map((tag) => html.search(tag)).find((found) => found >= 0);
  return { html: insert(html, at ?? html.length, scripts), needed, injected: true };
}

/**
 * The elements that load the scripts of the page's drawn blocks, for its head. Marked as the editor's, so that no page is
 * saved with them.
 */
export function blockScripts(html: string): string {
  // By its rare letter, the end of most marks is found many times faster.
  if (!html.includes('x-card') && !html.includes('x-booking-id') && !html.includes('karune-live-data'))
    return '';
  return Object.values(DRAWN_BLOCKS)
    .filter(({ hint, mark, script }) => hasTag(html, hint, mark) && !html.includes(script))
    .map(
      ({ scriptId, script }) =>
        `<script id="${scriptId}" src="${script}" defer ${OVERLAY_ATTR}="block"></script>`,
    )
    .join('');
}

/**
 * A deck that was not written here may link no player, and its readers would see one long page. One with scripts of its own
 * presents itself.
 */
export function ensureDeckPlayer(html: string): string {
  const isDeck = ['data-lumivex-presentation', 'presentation@v1'].some((mark) => hasTag(html, mark, DECK));
  if (!isDeck || html.includes('/static/presentation/presentation-widget')) return html;
  if (hasScript(html, (tag) => !NOT_ITS_OWN.test(tag))) return html;
  const end = html.search(/<\/body>/i);
  return insert(html, end < 0 ? html.length : end, `<script src="${DECK_PLAYER}"></script>`);
}

const DECK_PLAYER = '/static/presentation/presentation-widget.js';
const DECK = /\s(?:data-lumivex-presentation(?=[\s=/>])|data-lx-visual\s*=\s*["']?presentation@v1)/i;
/** In the tag of a script that the program has put there, or that holds data. */
const NOT_ITS_OWN = /\s(?:src\s*=\s*["']?\/static\/|type\s*=\s*["']?application\/)/i;

/** Whether a page shows equations, or TeX that becomes one when it is served. */
export function hasEquations(html: string): boolean {
  // By its rare letter the attribute is found many times faster.
  const isNamed = html.includes('x-equation') && html.includes('data-lx-equation');
  if (isNamed || html.includes('<math')) return true;
  // Hardly any page has a backslash, and one look for it is quicker than two for what follows it.
  return html.includes('\\') && (html.includes('\\(') || html.includes('\\['));
}

/** `css` is the style that equations need. Pages that link a document's or deck's stylesheet have it already. */
export function ensureMathCss(html: string, css: string): { html: string; injected: boolean } {
  const styled = /\sdata-lx-math-css(?=[\s=>])|\/static\/(?:doc\/doc|presentation\/presentation)-widget\./;
  if (!hasEquations(html) || styled.test(html)) return { html, injected: false };
  const style = `<style data-lx-math-css>${css}</style>`;
  const head = html.search(/<\/head>/i);
  const body = html.search(/<body(?=[\s>])/i);
  const at = head >= 0 ? head : body >= 0 ? tagEnd(html, body) : afterDoctype(html);
  return { html: insert(html, at, style), injected: true };
}

/** Looks at one tag after the other: a page could hold a million that never end. */
function hasScript(html: string, isMeant: (tag: string) => boolean): boolean {
  const opening = /<script(?=[\s/>])/gi;
  for (let found = opening.exec(html); found; found = opening.exec(html)) {
    opening.lastIndex = tagEnd(html, found.index);
    if (isMeant(html.slice(found.index, opening.lastIndex))) return true;
  }
  return false;
}

function hasTag(html: string, name: string, attribute: RegExp): boolean {
  for (const { start, end } of tagsHolding(html, name)) if (attribute.test(html.slice(start, end))) return true;
  return false;
}

export function insert(html: string, at: number, text: string): string {
  return html.slice(0, at) + text + html.slice(at);
}
