/*
 * Checks which question heads a column of answers. `fieldLabelsIn` reads the questions from a
 * page's HTML, `withFieldLabels` puts them on the columns, and `withGoneLabels` looks through
 * earlier states of the page for fields that it no longer has. The tests cover hand-made fields as
 * well as a form from `buildForm`.
 */
import { expect, test } from 'vitest';
import { buildForm } from '../../page-writing/builders/capture-block.ts';
import { fieldLabelsIn, withFieldLabels, withGoneLabels } from './field-labels.ts';

const field = (name: string, question: string) =>
  `<div class="veska-rune-form-group" data-lx-field-id="${name}">${question}<div class="veska-rune-form-input"><input name="${name}"></div></div>`;

/**
 * Each column starts out as "was" and its name, so a result that still reads so shows that no
 * question was found fit to replace it.
 */
const headings = (html: string, names: string[]) =>
  withFieldLabels(
    names.map((name) => ({ name, label: `was ${name}` })),
    [fieldLabelsIn(html)],
  ).map(({ label }) => label);

// "Membership" is asked on two of the pages but named once. All five pages hold four different
// questions, so the first three are named and an ellipsis stands for "Age".
test('a column of several questions is headed by all of them, or by the first three', () => {
  const pages = ['Membership', 'Where shall we sail?', 'Membership', 'Boat', 'Age'].map((question) =>
    fieldLabelsIn(field('water', `<p>${question}</p>`)),
  );
  const headed = (count: number) =>
    withFieldLabels([{ name: 'water', label: 'Water' }], pages.slice(0, count))[0]!.label;
  expect([headed(1), headed(3), headed(5)]).toEqual([
    'Membership',
    'Membership / Where shall we sail?',
    'Membership / Where shall we sail? / Boat …',
  ]);
  const both = field('water', '<p>Membership</p>') + field('water', '<p>Boat</p>');
  expect(headings(both, ['water'])).toEqual(['Membership / Boat']);
});

// The mark of a required field isn't part of the question. Two fields called "Name" would give two
// columns that nobody can tell apart, so both keep their old labels, as do a field without words
// and one that the page doesn't have.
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

test('so is a column of a form that Vyr has written, in any script, also where another form of the page asks otherwise', () => {
  const { form } = buildForm(
    {
      title: 'Заказ',
      intro: '',
      submit: 'Отправить',
      fields: [
        { label: 'Имя', type: 'text', required: true },
        { label: 'Сорт', type: 'choice', options: ['Ржаной', 'Белый'], required: true },
        { label: 'Добавки', type: 'checkboxes', options: ['Орехи', 'Изюм'] },
        { label: 'Комментарий', type: 'long' },
      ],
    },
    { id: 'ab12', lang: 'ru', surface: 'doc' },
  );
  // The page's "the-size" heads the column "the_size": names are matched in the form that columns
  // have.
  const names = ['field_1', 'field_2', 'field_3', 'field_4', 'the_size'];
  const around =
    '<form data-lx-form="b"><label>Размер <select name="the-size"><option>XL</select></label></form>';
  expect(headings(form + around, names)).toEqual(['Имя', 'Сорт', 'Добавки', 'Комментарий', 'Размер']);
  // Both forms have a "field_1", so its column is headed by both questions, while "field_2" is
  // asked only once and keeps its one.
  const other = '<form data-lx-form="c"><label>Город <input name="field_1"></label></form>';
  expect(headings(form + other, names).slice(0, 2)).toEqual(['Имя / Город', 'Сорт']);
  const option = (type: string, name: string) =>
    `<label><input type="${type}" name="${name}"> ${name}!</label>`;
  // Two radio buttons share the name "one", and their labels are options, not the question, so the
  // column keeps its old label. A lone checkbox is headed by its own words.
  const mixed = ['radio one', 'radio one', 'checkbox agreed'].map((each) => {
    const [type, name] = each.split(' ');
    return option(type!, name!);
  });
  const part = `<form data-lx-form="d"><fieldset><legend>About you</legend>${mixed.join('')}</fieldset></form>`;
  expect(headings(part, ['one', 'agreed'])).toEqual(['was one', 'agreed!']);
});

// The earlier states come with the latest first: "Dessert" is met before "Cake" and stays. "Main
// course" is on the page now, so the older "Course" doesn't replace it.
test('a question that is gone is called as it was last, and one that is there as it is now', async () => {
  const states = [
    ['main', 'Course'],
    ['sweet', 'Dessert'],
    ['sweet', 'Cake'],
  ];
  async function* earlier() {
    for (const [name, words] of states) yield field(name!, `<p>${words}</p>`);
    yield '<form data-lx-form="a"><label>Who are you? <input name="Full name"></label></form>';
  }
  const now = fieldLabelsIn(field('main', '<p>Main course</p>'));
  const labels = await withGoneLabels(now, ['main', 'sweet', 'Full_name'], earlier());
  expect([...labels]).toEqual([
    ['main', 'Main course'],
    ['sweet', 'Dessert'],
    ['Full_name', 'Who are you?'],
  ]);
});
