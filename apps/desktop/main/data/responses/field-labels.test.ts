import { expect, test } from 'vitest';
import { fieldLabelsIn, withFieldLabels } from './field-labels.ts';

const field = (name: string, question: string) =>
  `<div class="veska-rune-form-group" data-lx-field-id="${name}">${question}<div class="veska-rune-form-input"><input name="${name}"></div></div>`;

const headings = (html: string, names: string[]) =>
  withFieldLabels(
    names.map((name) => ({ name, label: `was ${name}` })),
    [fieldLabelsIn(html)],
  ).map(({ label }) => label);

test('a column is headed by what its field is called now, unless two are called the same', () => {
  const page = `<form>${[
    field('your_answer', '<br><p>Where do you <b>live</b>?<span class="veska-rune-required"> *</span></p>'),
    field('your_answer_2', '<p>Name</p>'),
    field('your_answer_3', '<p>Name</p>'),
    field('bare', ''),
  ].join('')}</form>`;
  expect(headings(page, ['your_answer', 'your_answer_2', 'your_answer_3', 'bare', 'gone'])).toEqual([
    ...['Where do you live?', 'was your_answer_2', 'was your_answer_3', 'was bare', 'was gone'],
  ]);
});
