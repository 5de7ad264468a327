// The forms of a page that leaves as a file: what people fill in there reaches nobody, and they have to hear so. The forms themselves
// stay as they are, for such a file may come back into a workspace, where they work again.
import { DECLARED_FORM_ATTR, NO_CAPTURE_ATTR, QUIZ_ATTR, SAVE_ATTR } from '#shared/documents/form-markup.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { PRELOAD_ATTR, PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

const NOTE_ATTR = 'data-lx-unsent-note';
const OTHER_SITE = /^\s*(?:[a-z][a-z+.-]*:|\/\/)/i;

/** How many forms of the page would send their answers to whoever made it. */
export function countSendingForms(html: string): number {
  const mayHold = /<form[\s>]/i.test(html) || html.includes(SAVE_ATTR);
  return mayHold ? sendingForms(parsePage(html)).length : 0;
}

/** The file tells whoever sends one of its forms. */
export function tellOfUnsent(doc: Document): void {
  if (sendingForms(doc).length === 0) return;
  const script = doc.createElement('script');
  script.setAttribute(NOTE_ATTR, '');
  script.textContent = SCRIPT.replace('WORDS', () =>
    JSON.stringify(t('export.form.unsent')).replaceAll('<', '\\u003c'),
  );
  doc.body.append(script);
}

function sendingForms(doc: Document): Element[] {
  const buttons = [...doc.querySelectorAll(`[${SAVE_ATTR}]`)];
  // Where a page has scripts, a plain form may be a calculator or a game.
  const isScripted = doc.querySelector(`script:not([${NOTE_ATTR}], [type*="json" i])`) !== null;
  const forms = [...doc.querySelectorAll('form')].filter(
    (form) =>
      !form.hasAttribute(NO_CAPTURE_ATTR) &&
      !OTHER_SITE.test(form.getAttribute('action') ?? '') &&
      !buttons.some((button) => form.contains(button)) &&
      (form.matches(`[${DECLARED_FORM_ATTR}], [${QUIZ_ATTR}]`) ||
        (!isScripted && form.querySelector('input, select, textarea') !== null)),
  );
  return [...buttons, ...forms];
}

/** The program marks what it adds to the pages that it serves: there, it takes the answers. */
const SERVED = `script[${PREVIEW_RELAY_ATTR}], script[${PRELOAD_ATTR}]`;

/**
 * The file may also lie on somebody's own site, where nobody takes the answers either. What a script of the page does with a form itself
 * is left to it, and a quiz may tell its results first.
 */
const SCRIPT = `(function () {
  if (document.querySelector('${SERVED}')) return;
  function say(event, place) {
    event.preventDefault();
    event.stopImmediatePropagation();
    var line = place.parentNode.querySelector('p[${NOTE_ATTR}]') || document.createElement('p');
    line.setAttribute('${NOTE_ATTR}', '');
    line.setAttribute('role', 'alert');
    line.style.cssText = 'margin: 12px 0 0; font-weight: 600';
    line.textContent = WORDS;
    place.after(line);
    line.scrollIntoView({ block: 'nearest' });
  }
  // Another site may have a use for what is sent to it.
  function isTaken(form) {
    return /^http/.test(location.protocol) && form.matches('[action], [method="post" i]');
  }
  function placeIn(event) {
    return event.submitter || event.target.lastElementChild;
  }
  addEventListener('click', function (event) {
    var button = event.target.closest && event.target.closest('[${SAVE_ATTR}]');
    if (button) say(event, button);
  }, true);
  addEventListener('submit', function (event) {
    var form = event.target;
    if (form.matches('[${DECLARED_FORM_ATTR}]:not([${NO_CAPTURE_ATTR}])') && !isTaken(form)) say(event, placeIn(event));
  }, true);
  addEventListener('submit', function (event) {
    var form = event.target;
    var action = (event.submitter && event.submitter.getAttribute('formaction')) || form.getAttribute('action') || '';
    if (form.matches('[${NO_CAPTURE_ATTR}], [method="dialog" i]') || ${OTHER_SITE}.test(action) || isTaken(form)) return;
    if (!event.defaultPrevented || form.matches('[${QUIZ_ATTR}]')) say(event, placeIn(event));
  });
})();`;
