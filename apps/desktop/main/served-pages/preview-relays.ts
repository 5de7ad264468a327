// Small scripts for pages that are only looked at. They tell the window around the page where it stands, which link was
// followed and which of the page's scripts failed, and never change how the page behaves.
import { FRAME_IPC } from '#shared/frame/frame-envelope.ts';
import { PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';
import { BENIGN_BROWSER_NOTICE_RE_SRC } from '#shared/telemetry/client-errors.ts';

const REPORT_EVERY_MS = 800;

export function previewLinkRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-links',
    nonce,
    `addEventListener('click', function (event) {
  var link = event.target.closest && event.target.closest('a');
  var href = link && link.getAttribute('href');
  if (!href || /^(#|(mailto|tel|javascript|blob|data):)/i.test(href)) return;
  if (link.hasAttribute('download') || link.getAttribute('target') === '_blank') return;
  event.preventDefault();
  post('link-navigate', href);
}, true);`,
  );
}

/**
 * A page can come in the place of one that was being edited: by a form that was sent, or by a script. And it can be
 * renamed while somebody fills in its form or plays in it: then it stays, and finds what lies beside its new place. A link that
 * names the page itself leads to a place in it.
 */
export function previewPlaceRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-place',
    nonce,
    `post('frame:went', location.pathname + location.search);
addEventListener('message', function (event) {
  var data = event.data;
  if (event.source !== parent || !data || data.type !== '${FRAME_IPC}') return;
  if (data.channel === 'page:go-to')
    return void location.replace(location.href.replace(/#.*/, '') + '#' + encodeURIComponent(data.args[0].id));
  if (data.channel !== 'page:moved') return;
  try { history.replaceState(history.state, '', data.args[0].path + location.search + location.hash); } catch (e) {}
});`,
  );
}

/**
 * After a click into the page, the keys stay there: Escape, and the one that prints, which would print what stands around the page. A
 * deck's player tells Escape by itself, once it has begun.
 */
export function previewEscapeRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-escape',
    nonce,
    `addEventListener('keydown', function (event) {
  if (event.defaultPrevented) return;
  var isP = /[ -}]/.test(event.key) ? event.key.toLowerCase() === 'p' : event.code === 'KeyP';
  if (isP && parent !== window && event.ctrlKey !== event.metaKey && !event.altKey && !event.shiftKey) {
    event.preventDefault();
    post('doc:ui', { open: 'print' });
  }
  if (event.key !== 'Escape') return;
  if (!document.documentElement.hasAttribute('data-lxp-playing')) post('preview:escape');
});`,
  );
}

/**
 * What is drawn over a page moves with it, and the wheel goes through. It is told from the first question on: most pages are only
 * read. A deck's player does this by itself.
 */
export function previewScrollRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-scroll',
    nonce,
    `function tell() {
  if (!document.querySelector('[data-lumivex-presentation]')) post('deck:scroll', { x: scrollX, y: scrollY });
}
addEventListener('message', function (event) {
  var data = event.data;
  if (event.source !== parent || !data || data.type !== '${FRAME_IPC}' || data.channel !== 'deck:drive') return;
  var by = data.args[0] && data.args[0].scroll;
  if (!by || document.querySelector('[data-lumivex-presentation]')) return;
  addEventListener('scroll', tell, { passive: true });
  scrollBy({ left: Number(by.x) || 0, top: Number(by.y) || 0, behavior: 'instant' });
  tell();
});`,
  );
}

/**
 * A page that others have changed is loaded anew, and so is one that a phone has dropped. Its reader goes on where they were: at the first
 * of the paragraphs in sight that is still there. Where that is is told whenever they rest.
 */
export function previewReadingRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-reading',
    nonce,
    `var resting, isAtWork, kinds = 'h1,h2,h3,h4,h5,h6,p,li,td,pre,figcaption';
// A long sheet has more cells than anybody can look through whenever its reader rests.
function tell() {
  var seen = [];
  for (var n = 0; n < 24; n++) {
    var hit = document.elementFromPoint(innerWidth * (n % 3 + 0.5) / 3, innerHeight * (Math.floor(n / 3) + 0.5) / 8);
    var paragraph = hit && hit.closest(kinds);
    if (paragraph && wordsOf(paragraph) && seen.indexOf(paragraph) < 0) seen.push(paragraph);
  }
  post('page:reading-at', { y: scrollY, isAtEnd: isRead(), inSight: seen.map(function (one) { return { words: wordsOf(one), top: one.getBoundingClientRect().top }; }) });
}
// Whoever begins at the end hasn't read to it.
var hasBeenAbove;
function isRead() {
  var slides = document.querySelectorAll('[data-lumivex-slide]'), root = document.scrollingElement || document.documentElement;
  var last = slides.length > 1 && slides[slides.length - 1].getBoundingClientRect();
  var isEnd = last
    ? last.height > 0 && Math.min(last.bottom, innerHeight) - Math.max(last.top, 0) >= Math.min(last.height, innerHeight) * 0.6
    : root.scrollTop + innerHeight >= root.scrollHeight - 80;
  if (!isEnd) hasBeenAbove = true;
  return isEnd && !!hasBeenAbove;
}
addEventListener('load', isRead);
addEventListener('scroll', function () {
  clearTimeout(resting);
  resting = setTimeout(tell, 300);
}, { passive: true });
// Whoever has begun to read stays where they are.
['pointerdown', 'wheel', 'keydown'].forEach(function (name) {
  addEventListener(name, function () { isAtWork = true; }, { capture: true, once: true, passive: true });
});
function wordsOf(element) {
  return element.textContent.replace(/\\s+/g, ' ').trim().slice(0, 200);
}
function goOn(place) {
  var all = Array.prototype.slice.call(document.querySelectorAll(kinds)), words = all.map(wordsOf), y = place.y;
  place.inSight.some(function (old) {
    var tops = all.filter(function (one, at) { return words[at] === old.words && one.getClientRects().length; }).map(function (one) {
      return one.getBoundingClientRect().top + scrollY - old.top;
    });
    tops.sort(function (a, b) { return Math.abs(a - place.y) - Math.abs(b - place.y); });
    if (tops.length) y = tops[0];
    return tops.length;
  });
  scrollTo({ top: y, behavior: 'instant' });
  hasBeenAbove = false;
  return scrollY;
}
addEventListener('message', function (event) {
  var data = event.data;
  if (event.source !== parent || !data || data.type !== '${FRAME_IPC}') return;
  if (data.channel === 'page:where') tell();
  else if (data.channel === 'page:read-on' && data.args[0].y > 0 && !isAtWork) {
    var at = goOn(data.args[0]);
    // Pictures that come later move what stands below them.
    if (document.readyState !== 'complete') addEventListener('load', function () { if (scrollY === at) goOn(data.args[0]); });
  }
});`,
  );
}

export function previewErrorRelayScript(nonce: string): string {
  return relay(
    'data-veskarune-preview-errors',
    nonce,
    `var benign = new RegExp(${JSON.stringify(BENIGN_BROWSER_NOTICE_RE_SRC)});
var last = -Infinity, dropped = 0;
function report(about, error) {
  var now = Date.now();
  if (now - last < ${REPORT_EVERY_MS}) return void dropped++;
  about.message = String(about.message).slice(0, 500);
  if (error && error.stack) about.stack = String(error.stack).slice(0, 1200);
  if (dropped) about.dropped = dropped;
  last = now;
  dropped = 0;
  post('page-script-error', about);
}
addEventListener('error', function (event) {
  if ((!event.error && !event.message) || benign.test(event.message)) return;
  var about = { kind: 'error', message: event.message || event.error.message || 'Script error' };
  if (event.filename) about.source = String(event.filename).slice(-160);
  if (typeof event.lineno === 'number') about.line = event.lineno;
  if (typeof event.colno === 'number') about.col = event.colno;
  report(about, event.error);
}, true);
addEventListener('unhandledrejection', function (event) {
  var reason = event.reason;
  var message = (reason && reason.message) || (typeof reason === 'string' && reason) || 'Unhandled promise rejection';
  report({ kind: 'unhandledrejection', message: message }, reason);
});`,
  );
}

function relay(mark: string, nonce: string, script: string): string {
  const quoted = nonce.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  return `<script nonce="${quoted}" ${mark}="true" ${PREVIEW_RELAY_ATTR}>(function () {
${POST_SCRIPT}
${script}
})();</script>`;
}

/**
 * `post`, for a page's own scripts. Another page may have put this one into a frame, to hear what it says: on a host of its own, it tells the
 * app alone.
 */
export const POST_SCRIPT = `var app = location.origin.replace(/\\/\\/d-[\\da-f]{32}\\./, '//app.');
function post(channel, payload) {
  var to = { targetOrigin: app === location.origin ? '*' : app, includeUserActivation: true };
  try { parent.postMessage({ type: '${FRAME_IPC}', channel: channel, args: [payload] }, to); } catch (e) {}
}`;
