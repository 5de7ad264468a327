/*
 * Feeds one failure after another to `sendFailureOf` and compares the kind, from typed errors and
 * service answers to a bare null.
 */
import { expect, test } from 'vitest';
import { HostError, KeyChangedError } from '../../../hosts/host-errors.ts';
import { sendFailureOf } from './send-failure.ts';

/**
 * Mimics a refusal by the service, with its word under `data.error`; without that word, only the
 * status can decide.
 */
const answered = (status: number, error?: string) =>
  Object.assign(new Error('refused'), { status, data: { error } });

// The "constructor" row guards the lookup against names that each object inherits.
test.each<[string, unknown]>([
  ['key-changed', new KeyChangedError('device')],
  ['several', new HostError('two computers', 'SEVERAL_COMPUTERS')],
  ['no-computer', answered(409, 'NoComputers')],
  ['changed', Object.assign(new Error('agent: changed (409)'), { code: 'changed', status: 409 })],
  // The person has closed the system's question.
  ['unlock', new DOMException('closed', 'NotAllowedError')],
  ['offline', new TypeError('Failed to fetch')],
  ['offline', answered(0)],
  ['failed', answered(500)],
  ['failed', answered(403, 'constructor')],
  ['failed', null],
])('"%s"', (kind, failure) => {
  expect(sendFailureOf(failure)).toBe(kind);
});
