import { expect, test } from 'vitest';
import { firstJson } from './first-json.ts';

test.each([
  ['Here: {"a": [1]} – done.', { a: [1] }],
  ['```json\n[1, {"b": "}"}]\n``` or [2]', [1, { b: '}' }]],
  ['{"cut": [1, 2', undefined],
  ['no answer', undefined],
])('%j', (reply, value) => {
  expect(firstJson(reply)).toEqual(value);
});
