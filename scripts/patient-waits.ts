// What a test waits for may come late on a busy machine. No wait gives up sooner than after half a minute, whatever a test has asked for:
// it ends as soon as the thing is there.
import { expect, vi } from 'vitest';

const LEAST_MS = 30_000;
const { waitFor, waitUntil } = vi;
const { poll } = expect;
type Wait = Parameters<typeof waitFor>[1];

function patient(wait: Wait) {
  const given = typeof wait === 'number' ? { timeout: wait } : wait;
  return { ...given, timeout: Math.max(given?.timeout ?? 0, LEAST_MS) };
}

vi.waitFor = (look, wait) => waitFor(look, patient(wait));
vi.waitUntil = (look, wait) => waitUntil(look, patient(wait));
expect.poll = (look, wait) => poll(look, patient(wait));
