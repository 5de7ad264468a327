import { expect, test } from 'vitest';
import { type ForeignForm, withOwnForms } from './copied-forms.ts';
import type { DatasetRegistry } from './dataset-registry.ts';

test('the copy of a form doesn’t tell what its original asked before', () => {
  const fields = [{ name: 'mail', type: 'string' }] as ForeignForm[1]['fields'];
  const dataset = { name: 'Leaving', page: 'a.html', contract: null, fields, past: ['why'], createdAt: 1 };
  const registry: DatasetRegistry = { datasets: new Map(), keys: new Map() };
  const foreign: ForeignForm[] = [['lk_original', { id: 'lwk_1', datasetId: 'lds_1', fields }, dataset]];
  withOwnForms(registry, foreign, { html: 'lk_original', page: 'b.html', now: 2, renamed: new Map() });
  expect([...registry.datasets.values()]).toEqual([
    { name: 'Leaving', page: 'b.html', contract: null, fields, createdAt: 2 },
  ]);
});
