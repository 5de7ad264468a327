import { expect, test } from 'vitest';
import { crumbsOf } from './breadcrumb.tsx';
import { readQuery } from './read-query.ts';
import { isWithoutQuizzes } from './reading.ts';
import { responsesBase, scopeIn } from './scope.ts';
import { factsOf } from './use-reads.ts';

test('a scope is read from its address, and nothing else is one', () => {
  expect(scopeIn('page:a:b')).toEqual({ type: 'page', id: 'a:b' });
  expect(['', 'page:', 'constructor:a', 'page', null].map(scopeIn)).toEqual([null, null, null, null, null]);
  expect(responsesBase({ type: 'folder', id: 'a/b' })).toBe('/folders/a%2Fb/responses');
});

test('a request carries the form first, then its own wishes, then the conditions', () => {
  const condition = { id: '1', fieldLabel: 'A', kind: 'text', field: 'a', op: 'is', value: 'ü' };
  const query = { logic: 'or', conditions: [condition] };
  const [form, own, filter] = readQuery(
    { formId: 'f 1', dates: 'all', query },
    { limit: 1, genericOnly: undefined },
  ).split('&');
  expect([form, own]).toEqual(['datasetId=f%201', 'limit=1']);
  expect(JSON.parse(decodeURIComponent(filter!.slice('filter='.length)))).toEqual({
    logic: 'or',
    conditions: [{ field: 'a', op: 'is', value: 'ü' }],
  });
});

test('what the service leaves out counts as not there', () => {
  const forms = [
    { formId: 'a', schemaContract: 'assessmentEntry@v1' },
    { formId: 'b', index: 'x' },
  ];
  const facts = factsOf({ published: true, visibility: 'unlisted', forms } as never);
  expect(facts).toMatchObject({
    isPrivateLink: true,
    hasQuizzes: true,
    hasPlainForms: true,
    mayGiveToClass: false,
  });
  // Beside a form, a quiz is left out until it is chosen.
  expect([null, 'a', 'b'].map((formId) => isWithoutQuizzes(facts, formId))).toEqual([true, false, true]);
  expect(facts.forms.map(({ count, index }) => [count, index])).toEqual([
    [0, 0],
    [0, 0],
  ]);
  expect(factsOf({ visibility: 'unlisted' } as never)).toMatchObject({ isPrivateLink: false, forms: [] });
});

test('names lead somewhere only when each of them is known', () => {
  const nodes = [
    { type: 'workspace', id: 'w' },
    { type: 'folder', id: 'f' },
    { type: 'page', id: 'p' },
  ];
  const crumbs = crumbsOf({ breadcrumb: ['Studio', 'Fair', 'Plan'], nodes }, 'Plan');
  expect(crumbs.map(({ scope }) => scope?.type)).toEqual(['workspace', 'folder', undefined]);
  expect(crumbsOf({ breadcrumb: ['Studio', 'Plan'], nodes }, 'Plan').every(({ scope }) => scope === null)).toBe(
    true,
  );
  expect(crumbsOf({}, 'Plan')).toEqual([{ name: 'Plan', scope: null }]);
});
