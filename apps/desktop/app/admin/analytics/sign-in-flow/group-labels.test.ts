/*
 * Checks the labels against the shared telemetry lists, so a word added there without a label
 * fails here.
 */
import { expect, test } from 'vitest';
import { AUTH_DIMENSIONS } from '#shared/service/admin/analytics/sign-in-flow.ts';
import { AUTH_FLOW_ENTRIES, AUTH_FLOW_STEPS, AUTH_FLOW_SURFACES } from '#shared/telemetry/auth-flow.ts';
import { groupLabel, TOTALS_LABEL, UNKNOWN } from './group-labels.ts';

test('each word that is really sent has a name, and a stranger’s word stays as it is', () => {
  // An entry or surface counts as nameless when its label is the word itself, a step when the
  // table has nothing for it.
  const nameless = [
    ...AUTH_FLOW_ENTRIES.filter((entry) => groupLabel('entry', entry) === entry),
    ...AUTH_FLOW_SURFACES.filter((surface) => groupLabel('surface', surface) === surface),
    ...AUTH_FLOW_STEPS.filter((step) => !TOTALS_LABEL[step]),
  ];
  // Neither is ever where somebody has stopped.
  expect(nameless).toEqual(['completed', 'closed']);
  expect(groupLabel('method', 'none')).toBe('Didn’t choose one');
  expect(groupLabel('country', 'BR')).toBe('Brazil');
  // "constructor" is a property every plain object inherits, so a careless lookup would return a
  // function instead of the word.
  for (const dimension of AUTH_DIMENSIONS)
    expect([groupLabel(dimension, 'unknown'), groupLabel(dimension, 'constructor')]).toEqual([
      UNKNOWN,
      'constructor',
    ]);
});
