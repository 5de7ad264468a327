// A form can be seen, filled in and sent while the rest of its page is still on its way, with the scripts that keep the
// answers. On a bad line one of them may not arrive at all: then it is asked for again. What is sent by then waits for them; the
// browser alone would load the page anew, without the answers.
import { SAVE_ATTR } from '#shared/documents/form-markup.ts';
import { formSentencesIn, languageNamed } from '#shared/page/capture/form-sentences.ts';
import { OVERLAY_ATTR, PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';

/**
 * Runs in the page, called with the sentence to show on failure. Its capture listeners on window,
 * set in the head, see a press before the page's own do; hold stops it and keeps it in early by
 * element, so a second press replaces the first. At DOMContentLoaded an empty lost leads straight
 * to release, which removes hold before it replays, or hold would catch the replays too. Otherwise
 * askAgain loads the lost scripts in their order, waiting 2, 4, 8 and then 16 seconds between
 * rounds, and boots the runtime if that was lost, before release.
 */
const SCRIPT = String.raw`function (failed) {
  // What was pressed, with the button of a form; false for a button that sends by itself.
  var early = new Map();
  // The addresses of the scripts that didn't arrive.
  var lost = [];
  var isLate = false;
  var mustBoot = false;
  var pause = 1000;
  var kinds = ['submit', 'click'];

  function hold(event) {
    var isForm = event.type === 'submit';
    var pressed = isForm ? event.target : event.target.closest && event.target.closest('[${SAVE_ATTR}]');
    if (!pressed || (isLate && isForm && goesElsewhere(pressed, event.submitter))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    early.set(pressed, isForm && event.submitter);
    if (isLate) tellSoon(isForm && event.submitter, pressed);
  }
  function goesElsewhere(form, by) {
    function says(name) { return (by && by.getAttribute('form' + name)) || form.getAttribute(name) || ''; }
    if (/^dialog$/i.test(says('method'))) return true;
    try {
      var to = new URL(says('action'), document.baseURI);
      return to.origin !== location.origin && to.protocol !== 'javascript:';
    } catch (e) { return false; }
  }
  function letGo(by, pressed) {
    if (by === false) pressed.click();
    else HTMLFormElement.prototype.requestSubmit.call(pressed, by);
  }
  // Mostly the script is there by then.
  function tellSoon(by, pressed) {
    setTimeout(function () {
      var button = by || (by === null && pressed.lastElementChild) || pressed;
      if (!early.has(pressed) || button.parentElement.querySelector(':scope > [${OVERLAY_ATTR}="form-status"]')) return;
      var line = document.createElement('p');
      line.setAttribute('${OVERLAY_ATTR}', 'form-status');
      line.setAttribute('role', 'status');
      line.style.cssText = 'margin:8px 0;font:500 14px/1.5 system-ui,sans-serif;color:#b3261e';
      line.textContent = failed;
      button.after(line);
      line.scrollIntoView({ block: 'nearest' });
    }, 1000);
  }
  function forget() {
    early.clear();
    document.querySelectorAll('[${OVERLAY_ATTR}="form-status"]').forEach(function (line) { line.remove(); });
  }
  function release() {
    var held = new Map(early);
    kinds.forEach(function (kind) { removeEventListener(kind, hold, true); });
    removeEventListener('input', forget, true);
    forget();
    held.forEach(letGo);
  }

  function askAgain() {
    var wanted = lost;
    var left = wanted.length;
    lost = [];
    wanted.forEach(function (address) {
      var script = document.createElement('script');
      script.src = address;
      script.async = false;
      script.onload = script.onerror = function () {
        if (--left) return;
        if (lost.length) return void setTimeout(askAgain, (pause = Math.min(pause * 2, 16000)));
        if (mustBoot) boot();
        release();
      };
      document.head.append(script);
    });
  }
  // The page has called for the data runtime in vain. In a block, its script can declare again what it has declared by then.
  function boot() {
    Array.from(document.scripts).forEach(function (script) {
      if (script.src || !/^(?:text\/javascript)?$/.test(script.type) || !/LXReactiveRuntime\s*\.\s*boot\s*\(/.test(script.text)) return;
      var again = document.createElement('script');
      again.text = '{' + script.text + '\n}';
      document.head.append(again);
      again.remove();
    });
  }

  kinds.forEach(function (kind) { addEventListener(kind, hold, true); });
  addEventListener('error', function (event) {
    var address = (event.target && event.target.src) || '';
    if (!/\/static\/lx-(?:data-client|reactive-runtime|site-forms|form-capture)\b/.test(address)) return;
    lost.push(address);
    if (/reactive-runtime/.test(address)) mustBoot = true;
  }, true);
  addEventListener('DOMContentLoaded', function () {
    setTimeout(function () {
      if (!lost.length) return release();
      isLate = true;
      // Whoever changes their answers sends them once more.
      addEventListener('input', forget, true);
      early.forEach(function (by, pressed) {
        if (by === false || !goesElsewhere(pressed, by)) return tellSoon(by, pressed);
        early.delete(pressed);
        letGo(by, pressed);
      });
      askAgain();
    });
  });
}`;

/** What goes into the head of a page that people answer; nothing for any other. */
export function earlyAnswers(html: string): string {
  // Either a form or a save button is enough. The pattern wants white space or > after the name,
  // so a tag that merely begins with form doesn't count. The attribute is looked for anywhere in
  // the text.
  if (!/<form[\s>]/i.test(html) && !html.includes(SAVE_ATTR)) return '';
  // Reads the language off the html tag: lang="de" gives de, and lang=pt-BR gives pt-BR. Excluding
  // < and > keeps the search within that one tag. A missing or empty lang gives no match, and the
  // empty array then lets the default en step in.
  const [, language = 'en'] = /<html\s[^<>]*\blang\s*=\s*["']?([\w-]+)/i.exec(html) ?? [];
  // Only this one sentence goes into the page: tellSoon shows it beside a press that is still held
  // after a second.
  const { failed } = formSentencesIn(languageNamed(language));
  // This has to run before the scripts that it watches, or their error events pass unheard.
  // String.raw has kept the backslashes in SCRIPT, so the browser gets the regular expressions as
  // they are written above. The literal brings its own quotes and can stand as the argument.
  return `<script ${PREVIEW_RELAY_ATTR}>(${SCRIPT})(${asciiLiteral(failed)});</script>`;
}

/** A page may go out as bytes that were read one character each. */
function asciiLiteral(text: string): string {
  const escaped = (character: string) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`;
  // JSON.stringify comes first, since it adds the quotes and escapes quotes and line breaks inside
  // the text. What isn't printable ASCII is then replaced unit by unit: without the u flag an
  // emoji counts as two surrogates, and the two escapes are read as one character again.
  return JSON.stringify(text).replace(/[^ -~]/g, escaped);
}
