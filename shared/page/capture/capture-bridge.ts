// The script that a page with AI-made forms carries: when one is sent, its answers go to the source with the form's
// alias, through the page's reactive data runtime.
import { ASSESSMENT_ENTRY_CONTRACT } from './entry-contracts.ts';

/** Marks a page whose forms are connected. */
export const BESPOKE_CAPTURE_WIRED_MARKER = '<!--lx-bespoke-capture-wired-->';

/** Aliases are made here as they are on the other side, in `aliasFromRaw`. */
const SCRIPT = `
(function () {
  var started = new Date().toISOString();
  function aliasOf(form) {
    var raw = (form.getAttribute('data-lx-quiz') || form.getAttribute('data-lx-form') || '').trim();
    if (!raw) return form.hasAttribute('data-lx-quiz') ? 'quiz' : 'form';
    if (/^[a-z]\\w*$/i.test(raw)) return raw.slice(0, 40);
    var alias = raw.split(/[^a-z0-9]+/i).filter(Boolean).map(function (word, i) {
      return i ? word[0].toUpperCase() + word.slice(1).toLowerCase() : word.toLowerCase();
    }).join('').slice(0, 40);
    return !alias ? 'capture' : /^\\d/.test(alias) ? 'd' + alias : alias;
  }
  function answersOf(form) {
    var answers = {};
    new FormData(form).forEach(function (value, name) {
      var key = name.replace(/[^a-z0-9_]+/gi, '_').replace(/^_+|_+$/g, '').slice(0, 60);
      if (!key || typeof value !== 'string') return;
      answers[key] = key in answers ? [].concat(answers[key], value) : value;
    });
    return answers;
  }
  function say(form, text) {
    var line = form.querySelector('[data-lx-capture-status]') || form.appendChild(document.createElement('p'));
    line.setAttribute('data-lx-capture-status', '');
    line.setAttribute('role', 'status');
    line.textContent = text;
  }
  document.addEventListener('submit', function (event) {
    var form = event.target;
    if (!form.matches('form[data-lx-quiz], form[data-lx-form]')) return;
    var app = window.LXReactiveRuntime && LXReactiveRuntime.app;
    var alias = aliasOf(form);
    if (!app || !app.sources || !app.sources[alias]) return;
    event.preventDefault();
    if (form.getAttribute('aria-busy') === 'true') return;
    form.setAttribute('aria-busy', 'true');
    var entry = answersOf(form);
    if (form.hasAttribute('data-lx-quiz')) {
      entry.schemaContract = '${ASSESSMENT_ENTRY_CONTRACT}';
      entry.attemptId = crypto.randomUUID ? crypto.randomUUID() : String(Date.now());
      entry.revision = 1;
      entry.startedAtUtc = started;
      entry.submittedAtUtc = new Date().toISOString();
      entry.completionStatus = 'completed';
    }
    Promise.resolve().then(function () { return app.save(alias, entry); }).then(function () {
      say(form, 'Sent. Thank you!');
    }, function () {
      say(form, 'This could not be sent. Your answers are still here: please try again.');
    }).then(function () { form.removeAttribute('aria-busy'); });
  });
})();
`;

export const CAPTURE_BRIDGE = `${BESPOKE_CAPTURE_WIRED_MARKER}<script>${SCRIPT}</script>`;
