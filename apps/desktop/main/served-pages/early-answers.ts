// A form can be seen, filled in and sent while the rest of its page is still on its way, with the scripts that keep the
// answers. What is sent by then waits for them; the browser alone would load the page anew, without the answers.
import { SAVE_ATTR } from '#shared/documents/form-markup.ts';
import { PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';

const SCRIPT = `<script ${PREVIEW_RELAY_ATTR}>(function () {
  var early = new Map();
  function hold(event) {
    var isForm = event.type === 'submit';
    var pressed = isForm ? event.target : event.target.closest && event.target.closest('[${SAVE_ATTR}]');
    if (!pressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    early.set(pressed, isForm && event.submitter);
  }
  var kinds = ['submit', 'click'];
  kinds.forEach(function (kind) { addEventListener(kind, hold, true); });
  addEventListener('DOMContentLoaded', function () {
    setTimeout(function () {
      kinds.forEach(function (kind) { removeEventListener(kind, hold, true); });
      early.forEach(function (submitter, pressed) {
        if (submitter === false) pressed.click();
        else HTMLFormElement.prototype.requestSubmit.call(pressed, submitter);
      });
    });
  });
})();</script>`;

/** What goes into the head of a page that people answer; nothing for any other. */
export function earlyAnswers(html: string): string {
  return /<form[\s>]/i.test(html) || html.includes(SAVE_ATTR) ? SCRIPT : '';
}
