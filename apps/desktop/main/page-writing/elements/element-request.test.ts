/*
 * Follows a request for an element from the raw body to what the model is told. `elementJobInput`
 * first refuses or tidies the body, then `deviceElementBegin` picks prompt, schema, variables and
 * message from it. The tests cover the limits of each field, the cutting of the surrounding text,
 * the choice of language and the type of a figure.
 */
import { expect, it, test } from 'vitest';
import type { ElementJobPayload } from '#shared/page/making/element-job.ts';
import { deviceElementBegin, elementIdHint } from './device-request.ts';
import { figureType } from './figure-type.ts';
import { elementJobInput } from './job-input.ts';
import { schemaFor } from './schemas.ts';

/**
 * Valid but untidy on purpose: the slash in front and the blanks around the description must go,
 * while the upper-case ending stays.
 */
const BODY = {
  pagePath: '/~local/Notes/Plan.HTM',
  pendingId: 'lxp_abc123',
  kind: 'table',
  description: ' Boats ',
};
/**
 * The body has to be a valid one. A refusal is a string, and spreading it would give single
 * letters as fields instead of an error.
 */
const begun = (body: object) =>
  deviceElementBegin({
    ...(elementJobInput({ ...BODY, ...body }) as ElementJobPayload),
    device: true,
    rel: '',
  });

// The last column is the field that is refused, or `undefined` when the body is accepted. After
// `lxp_`, five characters are too few, the six of `BODY` are enough, 48 still pass and 49 don't.
it.each<[string, object, string | undefined]>([
  ['all is well', {}, undefined],
  ['a step upwards', { pagePath: '~local/../a.html' }, 'pagePath'],
  ['a name with two dots', { pagePath: '~local/Wait..what/So...html' }, undefined],
  ['a backslash', { pagePath: '~local\\a.html' }, 'pagePath'],
  ['another kind of file', { pagePath: '~local/a.txt' }, 'pagePath'],
  ['a short id', { pendingId: 'lxp_12345' }, 'pendingId'],
  ['the longest id', { pendingId: `lxp_${'a'.repeat(48)}` }, undefined],
  ['a longer id', { pendingId: `lxp_${'a'.repeat(49)}` }, 'pendingId'],
  ['an unknown kind', { kind: 'poem' }, 'kind'],
  ['no words', { description: ' \n' }, 'description'],
])('what is asked for is made sure of: %s', (_, body, refused) => {
  const input = elementJobInput({ ...BODY, ...body });
  expect(typeof input === 'string' ? input : undefined).toBe(refused);
});

test('only what belongs to the kind is kept', () => {
  const more = {
    dataset: 'Visitors',
    source: 'Floor plan',
    geometry: { w: '640', h: 'auto' },
    surface: 'sheet',
  };
  // `source` is gone because a table has no use for it, the unknown surface becomes `doc`, and the
  // height `auto` becomes 0. A missing context is filled with empty values, so later code can
  // slice its texts without asking.
  expect(elementJobInput({ ...BODY, ...more })).toEqual({
    pagePath: '~local/Notes/Plan.HTM',
    pendingId: 'lxp_abc123',
    kind: 'table',
    description: 'Boats',
    dataset: 'Visitors',
    geometry: { w: 640, h: 0 },
    surface: 'doc',
    context: { before: '', after: '', heading: '', title: '', lang: '', classes: [], pageHasBoot: false },
  });
  expect(elementJobInput({ ...BODY, ...more, kind: 'quiz' })).not.toHaveProperty('dataset');
  expect(elementJobInput({ ...BODY, ...more, kind: 'figure' })).toMatchObject({ source: 'floor-plan' });
});

test('the model reads the place, then the request', () => {
  // 2000 letters and the 14 of the last sentence make 2014. `deviceSized` keeps the last 900, so
  // the sentence survives with 886 letters before it.
  const before = `${'x'.repeat(2000)}The end of it.`;
  const context = { before, heading: 'Prices', title: 'Boats', pageHasBoot: true };
  const geometry = { w: 600.4, h: 300 };
  const { user, vars, prompt } = begun({ surface: 'deck', context, geometry, dataset: 'Fares' });
  // There is no `write it in` line: no language is recognised here, and empty lines are filtered
  // out of the message.
  expect(user).toBe(
    [
      ...['<anchor>', 'page: a slide', 'title: Boats', 'under the heading: Prices'],
      ...[`element id: ${elementIdHint('lxp_abc123')}`, 'its spot: about 600×300 px'],
      ...['the page already boots the data runtime', `text before it:\n${before.slice(-900)}`, '</anchor>'],
      ...['<request>', 'Boats', 'dataset: Fares', '</request>'],
    ].join('\n'),
  );
  // A table has a schema, so the variables for written markup, such as `elementId`, are absent.
  expect([prompt, vars]).toEqual([
    'element/table',
    { language: 'the language of the page', doc: false, deck: true, page: false },
  ]);
  // The surface is `doc` here, and `deviceSized` passes a geometry on for slides alone.
  expect(begun({ geometry }).user).not.toContain('600');
  // The request is 200 × 9 + 7 = 1807 characters long and must arrive whole, unlike the text
  // around it.
  const prices = `${'Boat 12, '.repeat(200)}Boat 13`;
  expect(begun({ description: prices }).user).toContain(`<request>\n${prices}\n`);
});

// The writer's locale counts just when nothing stands around the place. `Boote` is too little to
// tell a language by, yet it makes the page non-empty, so the French of the last resort is not
// used.
it.each([
  [
    'the text around',
    'Die Boote fahren von der Brücke ab und es ist nicht weit zu den Inseln im See.',
    'German',
  ],
  ['whoever asks, on an empty page', '', 'French'],
  ['nobody knows', 'Boote', 'the language of the page'],
])('the language is that of %s', (_, before, language) => {
  // The page's declared `it` must have no effect, since `elementLang` doesn't read it.
  const input = elementJobInput({ ...BODY, context: { before, lang: 'it' } }) as ElementJobPayload;
  const { vars } = deviceElementBegin({ ...input, device: true, userLocale: 'fr-CA', rel: '' });
  expect(vars.language).toBe(language);
});

// The near misses matter most. `plan` needs a word for a home after it, with at most two words
// between, as in `a small flat`; `square` needs four to six capitals after it, as in `Quadrat
// ABCD`.
it.each([
  ['the graph of f(x) = x^2', 'graph'],
  ['Venn diagram of birds and fish', 'venn'],
  ['a floor plan of our office', 'floor-plan'],
  ['a right triangle with its height', 'geometry'],
  ['a plan of a small flat', 'floor-plan'],
  ['un triángulo rectángulo ABC', 'geometry'],
  ['Quadrat ABCD', 'geometry'],
  ['график функции', 'graph'],
  ['画一个直角三角形', 'geometry'],
  ['un plan de la semaine', 'drawing'],
  ['a boat on a square piece of paper', 'drawing'],
])('a figure of %s is a %s', (description, type) => {
  expect(figureType({ description })).toBe(type);
  const { prompt, schema, vars } = begun({ kind: 'figure', description });
  expect(prompt).toBe(type === 'drawing' ? 'element/figure' : `element/figure-${type}`);
  // Compares by identity, so `schemaFor` has to return the same object for each call, or
  // `undefined` for a drawing.
  expect(schema).toBe(schemaFor({ kind: 'figure', description }));
  expect(vars).toMatchObject({ figureCaptioned: true, [`type_${type.replace('-', '_')}`]: true });
});
