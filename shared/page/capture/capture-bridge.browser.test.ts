/*
 * Runs the script of the capture bridge in a browser, on forms that are put into the page, and
 * checks the entries that reach a mocked `save`. The runtime and the scripts are installed once
 * for all tests, so forms that `show` inserts later must work without another installation. Each
 * test shows a form, fills it in, presses its button, waits for `save` or the status line, and
 * then reads the recorded calls. The mock is reset before each test, but the runtime's sources
 * stay, including those that the last test adds.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { captureQuizMarkup } from '../../device-ai/words/capture-markup.ts';
import { assessmentEntrySchema } from './assessment-entry.ts';
import { CAPTURE_BRIDGE } from './capture-bridge.ts';
import { answerName, bespokeCaptureSourcesFromHtml } from './capture-wiring.ts';

const save = vi.fn<(alias: string, entry: Record<string, unknown>) => Promise<void>>();

beforeAll(() => {
  Object.assign(window, {
    LXReactiveRuntime: { app: { sources: { cities: {}, guests: {}, essay: {} }, save } },
  });
  // Two connected blocks of a page bring a script each.
  for (let at = 0; at < 2; at++) {
    const script = document.createElement('script');
    // Only a script element made this way runs when it is inserted, so the code is taken out of
    // its tags first. Without a match the `!` lets this throw, and no test runs.
    script.textContent = /<script>([\s\S]*)<\/script>/.exec(CAPTURE_BRIDGE)![1]!;
    document.body.append(script);
  }
});
beforeEach(() => {
  // The reset drops the recorded calls and also the behaviour, so a test that makes `save` fail
  // doesn't spoil the next one.
  save.mockReset().mockResolvedValue();
});

/**
 * The right answers stand in different places, so their keys differ: Oslo is B, Rome is A.
 */
const QUESTIONS = [
  { prompt: 'The capital of Norway?', choices: ['Bergen', 'Oslo'], answer: 'Oslo' },
  { prompt: 'And of Italy?', choices: ['Rome', 'Milan'], answer: 'Rome' },
];

function show(form: string): void {
  // The old form has to go, since the tests take the first input or button of the whole document.
  // The scripts in the body stay.
  document.querySelector('main')?.remove();
  document.body.insertAdjacentHTML('beforeend', `<main>${form}</main>`);
}

/**
 * Throws when there was no such call, so tests wait for `save` before they use it.
 */
const sent = (at: number) => save.mock.calls[at]![1];
const status = () => document.querySelector('[role=status]')?.textContent;

test('a quiz is sent with its marks, under the name of whoever has taken it', async () => {
  show(`<form data-lx-quiz="cities"><label>Full name * <input name="name_x1"></label><label>Class <input name="class"></label>
    ${captureQuizMarkup(QUESTIONS)}<button>Submit</button></form>`);
  // The first input of the document is the one for the name, as it stands before the questions.
  await userEvent.type(document.querySelector('input')!, 'Ada King');
  await userEvent.type(document.querySelector('[name=class]')!, '5b');
  await userEvent.click(document.querySelector('[value=Oslo]')!);
  // Milan is wrong: one point of two makes the scaled score 0.5.
  await userEvent.click(document.querySelector('[value=Milan]')!);
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(status()).toBe('Sent. Thank you!'));
  // The script was installed twice, yet one press may send only one entry.
  expect(save).toHaveBeenCalledTimes(1);
  expect(save.mock.calls[0]![0]).toBe('cities');
  // Parsing drops fields that the schema doesn't know, such as `class`, so that one is looked up
  // in the raw entry below.
  expect(assessmentEntrySchema.parse(sent(0))).toEqual({
    schemaContract: 'assessmentEntry@v1',
    assessmentId: 'cities',
    attemptId: expect.any(String),
    revision: 1,
    userFullName: 'Ada King',
    score: 1,
    maxScore: 2,
    scaledScore: 0.5,
    startedAtUtc: expect.any(String),
    submittedAtUtc: expect.any(String),
    responses: [
      {
        questionId: 'q1',
        question: 'The capital of Norway?',
        userAnswers: ['B'],
        answerKeys: ['B'],
        answerOptions: [
          { key: 'A', label: 'Bergen' },
          { key: 'B', label: 'Oslo' },
        ],
        correct: true,
        score: 1,
        maxScore: 1,
        skills: [],
      },
      expect.objectContaining({
        questionId: 'q2',
        userAnswers: ['B'],
        answerKeys: ['A'],
        correct: false,
        score: 0,
      }),
    ],
  });
  expect(sent(0)).toMatchObject({ class: '5b' });
  // Answers to questions belong in `responses` and aren't repeated beside `class`.
  expect(sent(0)).not.toHaveProperty('q1');
});

test('what has no right answer takes no points away', async () => {
  const liked =
    '<fieldset data-lx-q><legend>Liked it?</legend><label><input type="radio" name="q9" value="Yes"> Yes</label></fieldset>';
  show(`<form data-lx-quiz="cities">${captureQuizMarkup(QUESTIONS)}${liked}<button>Submit</button></form>`);
  for (const value of ['Oslo', 'Rome', 'Yes'])
    await userEvent.click(document.querySelector(`[value=${value}]`)!);
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // Three questions are answered, but the one without a right answer doesn't count: the most is 2,
  // not 3.
  expect(sent(0)).toMatchObject({ score: 2, maxScore: 2, scaledScore: 1 });
});

test.each([
  ['de', '<input name="kind"><input name="klasse">', 'Ada'],
  ['de', '<input type="number" name="alter">', undefined],
  // There the words tell.
  ['en', '<input name="class">', undefined],
])('in a quiz in the language %s with %s the name is %s', async (lang, fields, name) => {
  show(
    `<form lang="${lang}" data-lx-quiz="cities">${fields}${captureQuizMarkup(QUESTIONS)}<button>OK</button></form>`,
  );
  const [first] = document.querySelectorAll('input');
  // A number field would turn "Ada" into an empty value.
  first!.value = first!.type === 'number' ? '9' : 'Ada';
  for (const right of ['Oslo', 'Rome']) await userEvent.click(document.querySelector(`[value=${right}]`)!);
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  expect(sent(0).userFullName).toBe(name);
});

test('a first question that is answered in words is no name, whatever its language', async () => {
  show(`<form lang="de" data-lx-quiz="cities"><label>Hauptstadt von Norwegen? <input name="frage1" value="Oslo"></label>
    <label><input type="radio" name="frage2" value="ja" checked> Ja</label><button>OK</button></form>`);
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // The first field holds text here as well, in a German quiz, but it has to turn up among the
  // responses instead.
  expect(sent(0)).not.toHaveProperty('userFullName');
  // Written words are kept as they are, while a chosen option is given by its key: "ja" is the
  // first one, so A.
  expect(sent(0).responses).toMatchObject([
    { questionId: 'frage1', userAnswers: ['Oslo'] },
    { questionId: 'frage2', userAnswers: ['A'] },
  ]);
});

test('what nobody can mark has no marks, however the page asks for it', async () => {
  show(`<form data-lx-quiz="essay"><fieldset><legend>Which?</legend><label><input type="checkbox" name="pick" value="1"> One</label>
    <label><input type="checkbox" name="pick" value="2"> Two</label></fieldset>
    <label>Why? <textarea name="why"></textarea></label><button>Submit</button></form>`);
  // The quotes are needed, as an unquoted value in a selector can't begin with a digit.
  await userEvent.click(document.querySelector('[value="2"]')!);
  await userEvent.type(document.querySelector('textarea')!, 'Because.');
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // No question has a right answer, so the score is left out altogether; a 0 would look like a
  // mark.
  expect(sent(0)).not.toHaveProperty('score');
  expect(sent(0).responses).toMatchObject([
    { questionId: 'pick', question: 'Which?', userAnswers: ['B'] },
    { questionId: 'why', question: 'Why?', userAnswers: ['Because.'], answerKeys: [] },
  ]);
});

test('what didn’t arrive is sent again as the same entry, and changed answers as its next revision', async () => {
  show('<form data-lx-form="guests"><input name="mail address"><button>Send</button></form>');
  const [field, button] = [document.querySelector('input')!, document.querySelector('button')!];
  // Every attempt fails until this is changed below, after four presses.
  save.mockRejectedValue(new Error('no line'));
  await userEvent.type(field, 'a');
  // The first round sends "a" twice, the second adds "b" and sends "ab" twice.
  for (const more of ['', 'b']) {
    if (more) await userEvent.type(field, more);
    const before = save.mock.calls.length;
    await userEvent.click(button);
    await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(before + 1));
    // The next press has to be a new attempt, not one made while the form is still busy with the
    // last.
    await vi.waitFor(() => expect(field.form!.ariaBusy).toBeNull());
    await userEvent.click(button);
    await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(before + 2));
    await vi.waitFor(() => expect(field.form!.ariaBusy).toBeNull());
  }
  expect(status()).toContain('still here');
  expect(field.value).toBe('ab');
  save.mockResolvedValue();
  await userEvent.click(button);
  // The field is emptied only once the entry has arrived; the failures before left it alone.
  await vi.waitFor(() => expect(field.value).toBe(''));
  const entries = save.mock.calls.map(([, { entryId, revision, responses }]) => ({
    entryId,
    revision,
    responses,
  }));
  expect(new Set(entries.map(({ entryId }) => entryId)).size).toBe(1);
  // "a" went twice as revision 1; "ab" went twice as revision 2 and arrived at the third try,
  // still as 2. Only changed answers raise the number.
  expect(entries.map(({ revision }) => revision)).toEqual([1, 1, 2, 2, 2]);
  expect(entries.at(-1)!.responses).toEqual({ mail_address: 'ab' });
});

test('who presses twice has answered once; a password stays where it is, and of a file the name goes along', async () => {
  show(`<form data-lx-form="guests"><input name="mail"><input name="word" type="password"><input name="cv" type="file">
    <select name="day"><option>Monday</option></select><button>Send</button></form>`);
  const [mail, word, file] = document.querySelectorAll('input');
  mail!.value = word!.value = 'x';
  // The files of an input can be set only to a FileList, which a DataTransfer provides.
  const chosen = new DataTransfer();
  chosen.items.add(new File(['a'], 'cv.pdf'));
  file!.files = chosen.files;
  const button = document.querySelector('button')!;
  // However long the first one takes here, the second press comes right after it.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Only Date is replaced, so the setTimeout below is the real one. The clock is put back even
  // when the test fails.
  onTestFinished(() => void vi.useRealTimers());
  button.click();
  await vi.waitFor(() => expect(status()).toBe('Sent. Thank you!'));
  button.click();
  // That nothing comes can't be waited for; this leaves a second `save` some time to show itself.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(save).toHaveBeenCalledTimes(1);
  expect(sent(0)).toMatchObject({ responses: { mail: 'x', cv: 'cv.pdf', day: 'Monday' } });
  expect(sent(0).responses).not.toHaveProperty('word');
  expect(status()).toBe('Sent. Thank you!');
});

test('no answer is lost for the script that its field is named in', async () => {
  const names = ['имя', 'Город доставки', 'größe', 'e-mail', 'ชื่อ'];
  show(
    `<form data-lx-form="guests">${names.map((name, at) => `<input name="${name}" value="${at}">`).join('')}<button>OK</button></form>`,
  );
  await userEvent.click(document.querySelector('button')!);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // Letters of any script stay, with the marks that belong to them; the space and the hyphen
  // become underscores. The values are the places in the list, so a mixed-up field would show.
  const kept = { имя: '0', Город_доставки: '1', größe: '2', e_mail: '3', ชื่อ: '4' };
  expect(sent(0).responses).toEqual(kept);
  // answerName has to give the same names as the script in the page, or answers wouldn't be found
  // under them.
  expect(names.map(answerName)).toEqual(Object.keys(kept));
});

test('forms are kept apart by their names in any script, as they were connected', async () => {
  const names = ['Опрос', 'Анкета', '2024 アンケート', '問卷', 'Été 2024', '!!!'];
  // All the forms have the same field and value, so only their names can tell them apart.
  const forms = names.map(
    (name) => `<form data-lx-form="${name}"><input name="a" value="b"><button>OK</button></form>`,
  );
  const aliases = bespokeCaptureSourcesFromHtml(forms.join('')).map(({ alias }) => alias);
  expect(aliases).toHaveLength(names.length);
  const { app } = (window as unknown as { LXReactiveRuntime: { app: { sources: object } } }).LXReactiveRuntime;
  // The aliases are read from the markup and entered as sources of the runtime, as if each form
  // had been connected.
  Object.assign(app.sources, Object.fromEntries(aliases.map((alias) => [alias, {}])));
  show(forms.join(''));
  for (const button of document.querySelectorAll('button')) await userEvent.click(button);
  // The buttons are pressed in the order of the markup, so the calls must name the aliases in that
  // order, even for "!!!", which has neither letter nor digit.
  await vi.waitFor(() => expect(save.mock.calls.map(([alias]) => alias)).toEqual(aliases));
});
