// What is in a value from outside, which can be anything: of another kind than asked for, it reads as empty.
import { isRecord } from './is-record.ts';

export function objectIn(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export function listIn(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function textsIn(value: unknown): string[] {
  return listIn(value).filter((one) => typeof one === 'string');
}
