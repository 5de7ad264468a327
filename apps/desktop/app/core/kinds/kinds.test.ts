import { expect, test } from 'vitest';
import texts from '../../i18n/en/kinds.json' with { type: 'json' };
import { CREATE_KINDS, kindLabelKey, kindPromptKey } from './kinds.ts';

test('each kind of thing that can be made has its name and the beginning of a request', () => {
  const keys = CREATE_KINDS.flatMap((kind) => [kindLabelKey(kind), kindPromptKey(kind)]);
  expect(keys.filter((key) => !(key in texts))).toEqual([]);
});
