/*
 * Builds the text keys of each kind and looks them up in the English texts; a failure lists the
 * keys that are missing there.
 */
import { expect, test } from 'vitest';
import texts from '../../i18n/en/kinds.json' with { type: 'json' };
import { CREATE_KINDS, kindLabelKey, kindPromptKey } from './kinds.ts';

test('each kind of thing that can be made has its name, the beginning of a request and examples', () => {
  const keys = CREATE_KINDS.flatMap((kind) => [
    kindLabelKey(kind),
    kindPromptKey(kind),
    `kinds.${kind}.examples`,
  ]);
  expect(keys.filter((key) => !(key in texts))).toEqual([]);
});
