// The script that a page with AI-made forms carries: when one is sent, its answers go to the source with the form's
// alias, through the page's reactive data runtime. A quiz is marked on the way, by the right options that its page names.
import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from './entry-contracts.ts';
import { FORM_SENTENCES } from './form-sentences.ts';

/** Marks a page whose forms are connected. */
export const BESPOKE_CAPTURE_WIRED_MARKER = '<!--lx-bespoke-capture-wired-->';

/**
 * Aliases are made here as they are on the other side, in `aliasFromRaw`, and the names of answers as in `answerName`. What
 * could not be sent is sent again as the same entry, so that it counts once if it had arrived; changed answers are its next
 * revision. Who has taken a quiz is known by a field for names; where its words are in another language than English, that is
 * the first one to be written in before the questions.
 */
const SCRIPT = String.raw`
(() => {
  if (window.lxCaptures) return;
  window.lxCaptures = true;
  const unsent = new WeakMap();
  // What stood in a form when it was emptied last: many people press everything twice.
  const emptied = new WeakMap();
  let started = new Date().toISOString();

  // For a runtime that knows no other language.
  const ENGLISH = ${JSON.stringify(FORM_SENTENCES)};

  const aliasOf = (form) => {
    const raw = (form.getAttribute('data-lx-quiz') || form.getAttribute('data-lx-form') || '').trim();
    if (!raw) return form.hasAttribute('data-lx-quiz') ? 'quiz' : 'form';
    if (/^[a-z]\w*$/i.test(raw)) return raw.slice(0, 40);
    const alias = raw.split(/[^a-z0-9]+/i).filter(Boolean).map((word, i) =>
      i ? word[0].toUpperCase() + word.slice(1).toLowerCase() : word.toLowerCase()).join('').slice(0, 40);
    const folded = !alias ? 'capture' : /^\d/.test(alias) ? 'd' + alias : alias;
    if (/[a-z]/i.test(raw) || !/\p{L}/u.test(raw)) return folded;
    let sum = 0;
    for (const letter of raw) sum = (sum * 31 + letter.codePointAt(0)) % 2 ** 32;
    return folded + sum.toString(36);
  };
  const wordsOf = (el) => (el ? el.textContent : '').replace(/\s+/g, ' ').trim();
  const labelOf = (control) =>
    wordsOf(control.labels && control.labels[0]) || control.getAttribute('aria-label') || control.placeholder || control.name;
  const isChoice = (control) => control.type === 'radio' || control.type === 'checkbox';
  const isName = (text) =>
    /^(your )?(full ?)?name$/.test(text.replace(/([a-z])([A-Z])/g, '$1 $2').toLowerCase().replace(/[^a-z]+/g, ' ').trim());

  const keyOf = (name) => name.replace(/[^\p{L}\p{M}\p{N}_]+/gu, '_').replace(/^_+|_+$/g, '').slice(0, 60);
  const answersOf = (form, isLeftOut = () => false) => {
    const answers = Object.create(null);
    const secrets = [...form.querySelectorAll('input[type="password" i]')].map((control) => control.name);
    new FormData(form).forEach((given, name) => {
      const key = keyOf(name);
      // Of a file, only its name is sent, as its form says.
      const value = typeof given === 'string' ? given : given.name;
      if (!key || isLeftOut(name) || secrets.includes(name)) return;
      answers[key] = key in answers ? [].concat(answers[key], value) : value;
    });
    return answers;
  };

  const responseOf = ({ question, controls }) => {
    const options = controls.filter(isChoice);
    const letterOf = (option) => {
      const at = options.indexOf(option);
      return at < 26 ? String.fromCharCode(65 + at) : String(at + 1);
    };
    const answerKeys = options.filter((option) => option.hasAttribute('data-correct')).map(letterOf);
    const userAnswers = options.length
      ? options.filter((option) => option.checked).map(letterOf)
      : controls.map((control) => control.value.trim()).filter(Boolean);
    const response = {
      questionId: controls[0].name,
      question: question || labelOf(controls[0]),
      userAnswers,
      answerOptions: options.map((option) => ({ key: letterOf(option), label: labelOf(option) })),
      answerKeys,
      // Where no option is right, there is nothing to be had.
      maxScore: options.length && !answerKeys.length ? 0 : 1,
      skills: [],
    };
    if (!answerKeys.length) return response;
    const correct = userAnswers.join() === answerKeys.join();
    return Object.assign(response, { correct, score: correct ? 1 : 0 });
  };

  const quizOf = (form) => {
    const controls = [...form.querySelectorAll('input[name], select[name], textarea[name]')].filter(
      (control) => !/^(hidden|submit|button|reset|image|file|password)$/.test(control.type));
    const marked = [...form.querySelectorAll('[data-lx-q]')];
    const isLoose = (control) => !isChoice(control) && !control.closest('[data-lx-q]');
    const first = marked[0] || controls.find(isChoice);
    const isBefore = (control) => first && control.compareDocumentPosition(first) & Node.DOCUMENT_POSITION_FOLLOWING;
    const language = (form.closest('[lang]') || form).lang;
    const asksByPlace = language && !/^en\b/i.test(language) &&
      (marked.length || controls.every((control) => isChoice(control) || isBefore(control)));
    const nameField =
      controls.find((control) => isLoose(control) &&
        (control.autocomplete === 'name' || isName(control.name) || isName(labelOf(control)))) ||
      (asksByPlace && controls.find((control) => isLoose(control) && control.type === 'text' && isBefore(control) &&
        // Among questions that nothing marks, one to be answered in words may come first. Such fields are numbered.
        (marked.length || !/\d/.test(control.name))));
    const names = [...new Set(controls.filter((control) => control !== nameField).map(({ name }) => name))];
    const questions = (marked.length
      ? marked.map((set) => ({
          question: wordsOf(set.querySelector('[data-lx-prompt]') || set.querySelector('legend')),
          controls: controls.filter((control) => set.contains(control)),
        }))
      : names.map((name) => {
          const own = controls.filter((control) => control.name === name);
          const set = isChoice(own[0]) && own[0].closest('fieldset');
          return { question: wordsOf(set && set.querySelector('legend')), controls: own };
        })
    ).filter(({ controls }) => controls.length);
    const responses = questions.map(responseOf);
    const asked = new Set(questions.flatMap(({ controls }) => controls.map(({ name }) => name)));
    const entry = { schemaContract: '${ASSESSMENT_ENTRY_CONTRACT}', assessmentId: aliasOf(form), responses };
    if (nameField && nameField.value.trim()) entry.userFullName = nameField.value.trim();
    if (responses.some(({ correct }) => correct !== undefined)) {
      entry.score = responses.reduce((sum, { score = 0 }) => sum + score, 0);
      entry.maxScore = responses.reduce((sum, { maxScore }) => sum + maxScore, 0);
      entry.scaledScore = entry.score / entry.maxScore;
    }
    const more = answersOf(form, (name) => asked.has(name) || (nameField && name === nameField.name));
    return Object.assign(more, entry);
  };

  const say = (form, what) => {
    const { wordsFor } = LXReactiveRuntime;
    const text = (wordsFor ? wordsFor(form) : ENGLISH)[what];
    const line = form.querySelector('[data-lx-capture-status]') || form.appendChild(document.createElement('p'));
    line.setAttribute('data-lx-capture-status', '');
    line.setAttribute('role', 'status');
    line.textContent = text;
    line.scrollIntoView({ block: 'nearest' });
  };

  document.addEventListener('submit', (event) => {
    const form = event.target;
    if (!form.matches('form[data-lx-quiz], form[data-lx-form]')) return;
    const app = window.LXReactiveRuntime && LXReactiveRuntime.app;
    const alias = aliasOf(form);
    if (!app || !app.sources || !app.sources[alias]) return;
    event.preventDefault();
    if (form.getAttribute('aria-busy') === 'true') return;
    const isQuiz = form.hasAttribute('data-lx-quiz');
    const read = () =>
      isQuiz ? quizOf(form) : { schemaContract: '${GENERIC_ENTRY_CONTRACT}', responses: answersOf(form) };
    const last = emptied.get(form);
    if (last && Math.abs(Date.now() - last.at) < 1000 && last.text === JSON.stringify(read())) return;
    if (!isQuiz && form.querySelector('input[name], select[name], textarea[name]') &&
      Object.values(answersOf(form)).every((answer) => String(answer) === '')) {
      say(form, 'empty');
      return;
    }
    form.setAttribute('aria-busy', 'true');
    const entry = read();
    const text = JSON.stringify(entry);
    let sending = unsent.get(form);
    if (!sending || sending.text !== text) {
      const id = sending ? sending.id : crypto.randomUUID ? crypto.randomUUID() : Date.now() + '-' + Math.random();
      const revision = sending ? sending.revision + 1 : 1;
      const times = { startedAtUtc: started, submittedAtUtc: new Date().toISOString(), completionStatus: 'completed' };
      sending = { id, revision, text, entry: Object.assign(entry, { [isQuiz ? 'attemptId' : 'entryId']: id, revision }, times) };
      unsent.set(form, sending);
    }
    Promise.resolve().then(() => app.save(alias, sending.entry)).then(() => {
      unsent.delete(form);
      started = new Date().toISOString();
      if (JSON.stringify(read()) === text) {
        HTMLFormElement.prototype.reset.call(form);
        emptied.set(form, { text: JSON.stringify(read()), at: Date.now() });
      }
      say(form, 'sent');
    }, (error) => {
      say(form, error && error.status === 410 ? 'closed' : 'failed');
    }).then(() => form.removeAttribute('aria-busy'));
  });
})();
`;

/**
 * The marker stands in front because bespokeNeedsCaptureWiring and wireBespokeCapture search a
 * page for exactly that text: a page that already holds this string counts as connected and isn't
 * given a second script. SCRIPT goes inside a script element, so its text, the English sentences
 * included, must never contain a closing script tag, or the browser would end the script there. It
 * is written with String.raw so that the backslashes of its regular expressions reach the browser.
 * The app is looked up when a form is sent, not when the script loads, and a form whose alias has
 * no source is sent as the browser would send it.
 */
export const CAPTURE_BRIDGE = `${BESPOKE_CAPTURE_WIRED_MARKER}<script>${SCRIPT}</script>`;
