/*
 * Follows what a model gives for a quiz or form through cleanCapturePage, and checks separately
 * how cleaned questions and fields turn into markup. The cleaning cases pass in odd values and
 * expect the unusable parts to be left out, while the markup cases start from well-formed data and
 * compare the whole string, blanks included.
 */
import { expect, it } from 'vitest';
import { captureFieldNames, captureFormMarkup, captureQuizMarkup } from './capture-markup.ts';
import { cleanCapturePage } from './capture-page.ts';
import { line, prose } from './clean-text.ts';

/**
 * Gives the answer that was kept for a single question. Undefined means that the whole question
 * was dropped, since a kept one has an answer.
 */
const question = (choices: unknown, answer: unknown) =>
  cleanCapturePage({ kind: 'quiz', questions: [{ prompt: 'Which?', choices, answer }] }).questions[0]?.answer;

// An exact match wins before loose ones are counted. With "-3" and "3", the answer "3" is taken as
// it stands, but "3." matches neither exactly and both loosely, so the question goes. The choices
// "a" and "a" collapse into one, which is too few.
it.each([
  ['as it stands', ['paris', 'Rome'], 'paris', 'paris'],
  ['in other letters, with a mark', ['paris', 'Rome'], 'Paris!', 'paris'],
  ['a number', [3, 4], 4, '4'],
  ['exactly one, loosely two', ['-3', '3'], '3', '3'],
  ['loosely two', ['-3', '3'], '3.', undefined],
  ['none of them', ['a', 'b'], 'c', undefined],
  ['one choice, twice', ['a', 'a'], 'a', undefined],
  ['no list', 'a, b', 'a', undefined],
])('an answer that is %s', (_, choices, answer, kept) => {
  expect(question(choices, answer)).toBe(kept);
});

it('keeps of a form what can be filled in', () => {
  const options = Array.from({ length: 14 }, (_, i) => `<b>${i}`);
  // "name" is no known type, so that field becomes "text" and loses its options; the string 'true'
  // doesn't make it required, only the boolean does. "Day" goes because its two equal options
  // count as one.
  const fields = [
    ...[{ label: ' Your\n name ', type: 'name', options, required: 'true' }, { type: 'text' }, 5, null],
    ...[{ label: 'Day', type: 'choice', options: ['Monday', 'Monday'] }],
    ...[{ label: 'Boats', type: 'checkboxes', options, required: true }],
  ];
  const page = cleanCapturePage({ kind: 'form', fields, questions: [{}], submit: 'x'.repeat(50) });
  expect(page.fields).toEqual([
    { label: 'Your name', type: 'text' },
    {
      label: 'Boats',
      type: 'checkboxes',
      options: options.slice(0, 12).map((_, i) => `b ${i}`),
      required: true,
    },
  ]);
  expect([page.submit.length, page.questions]).toEqual([40, []]);
  expect(cleanCapturePage('?')).toMatchObject({ kind: 'other', title: '', fields: [] });
});

// A closed tag loses only its angle brackets, and an unclosed "<" before a letter gets blanks
// around it. "<y und y>" is not taken for a tag, because words after a tag's name count as
// attributes only with a "=" among them.
it.each([
  ['Children < 3 travel free', 'Children < 3 travel free'],
  ['Wenn x<y und y>0, dann …', 'Wenn x < y und y>0, dann …'],
  ['<img src=x onerror=y> a', 'img src=x onerror=y a'],
  ['< 1000 € or > 1000 €?', '< 1000 € or > 1000 €?'],
  ['3 <= 5, <b>really</b>', '3 <= 5, b really /b'],
  ['<script src=x', '< script src=x'],
  ['<!-- hidden -->', '!-- hidden --'],
])('the words %j are kept without their tags', (words, kept) => {
  expect([line(words, 100), prose(words, 100)]).toEqual([kept, kept]);
});

it('names fields by their labels', () => {
  // The fourth and seventh labels leave no letter or digit, so their names come from their
  // positions, counted from 1. A leading digit gets "f_" in front, and a repeated name gets a
  // number behind.
  const labels = ['Full name', 'Full name!', 'Évaluation générale', '…', '2024 budget', '2024 budget', '姓名'];
  expect(captureFieldNames([...labels, 'a'.repeat(60)].map((label) => ({ label })))).toEqual([
    ...['full_name', 'full_name_2', 'evaluation_generale', 'field_4', 'f_2024_budget', 'f_2024_budget_2'],
    ...['field_7', 'a'.repeat(40)],
  ]);
});

it('writes a quiz and marks its right answers', () => {
  // The quotes show that choice and answer are compared before escaping.
  const questions = [{ prompt: 'A < B?', choices: ['"yes"', 'no'], answer: '"yes"' }];
  expect(captureQuizMarkup(questions, { indent: '' })).toBe(`<fieldset data-lx-q>
  <legend><span class="n">1.</span><span data-lx-prompt>A &lt; B?</span></legend>
  <label class="choice"><input type="radio" name="q1" value="&quot;yes&quot;" data-correct required> <span>&quot;yes&quot;</span></label>
  <label class="choice"><input type="radio" name="q1" value="no" required> <span>no</span></label>
</fieldset>`);
});

it('writes the fields of a form', () => {
  const options = ['Sun', 'Rain'];
  // Names stay without the prefix, which goes only to `id` and `for`. The required checkboxes get
  // the star but no `required` attribute, as that would demand a tick in each box.
  expect(
    captureFormMarkup(
      [
        { label: 'E-mail', type: 'email', required: true },
        { label: 'Wishes', type: 'long' },
        { label: 'Price', type: 'number' },
        { label: 'Weather', type: 'choice', options, required: true },
        { label: 'Days', type: 'checkboxes', options: ['Mo', 'Tu'], required: true },
      ],
      { idPrefix: 'f7' },
    ),
  ).toBe(`    <div class="field">
      <label class="name" for="f7-e_mail">E-mail <span class="req">*</span></label>
      <input id="f7-e_mail" name="e_mail" type="email" autocomplete="email" required>
    </div>
    <div class="field">
      <label class="name" for="f7-wishes">Wishes</label>
      <textarea id="f7-wishes" name="wishes"></textarea>
    </div>
    <div class="field">
      <label class="name" for="f7-price">Price</label>
      <input id="f7-price" name="price" type="number" step="any">
    </div>
    <fieldset class="field">
      <legend>Weather <span class="req">*</span></legend>
      <label class="choice"><input type="radio" name="weather" value="Sun" required> <span>Sun</span></label>
      <label class="choice"><input type="radio" name="weather" value="Rain" required> <span>Rain</span></label>
    </fieldset>
    <fieldset class="field">
      <legend>Days <span class="req">*</span></legend>
      <label class="choice"><input type="checkbox" name="days" value="Mo"> <span>Mo</span></label>
      <label class="choice"><input type="checkbox" name="days" value="Tu"> <span>Tu</span></label>
    </fieldset>`);
});
