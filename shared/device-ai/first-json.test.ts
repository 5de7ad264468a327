/*
 * Checks that JSON is found between a model's own words, and that a reply cut off midway still
 * yields its finished part.
 */
import { expect, test } from 'vitest';
import { closeCutJson, firstJson } from './first-json.ts';

test.each([
  ['Here: {"a": [1]} – done.', { a: [1] }],
  ['```json\n[1, {"b": "}"}]\n``` or [2]', [1, { b: '}' }]],
  ['{"cut": [1, 2', undefined],
  ['no answer', undefined],
])('%j', (reply, value) => {
  expect(firstJson(reply)).toEqual(value);
});

// Only entries of the outermost list count as whole, so the half-read second "in" object is
// dropped together with its finished {"x": 2}.
test.each([
  ['[{"a": "]}"}, {"a": "\\"}", "b": ["c"', [{ a: ']}' }]],
  ['{"t": 1, "list": [{"in": [{"x": 1}]}, {"in": [{"x": 2}, {"x"', { t: 1, list: [{ in: [{ x: 1 }] }] }],
  ['{"list": [{"a": 1}], "text": "One.\\nTwo.\\nThr', { list: [{ a: 1 }], text: 'One.\nTwo.' }],
  ['{"list": [{"a": "One.\\nTw', undefined],
  ['{"text": "On', undefined],
  ['', undefined],
])('of what was cut off, the whole is kept: %j', (reply, value) => {
  expect(firstJson(closeCutJson(reply))).toEqual(value);
});
