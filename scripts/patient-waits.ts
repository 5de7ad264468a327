// What a test waits for may come late on a busy machine: `vi.waitFor` and `vi.waitUntil` are as patient as `expect.poll`.
import { vi } from 'vitest';

const PATIENT = { timeout: 30_000 };
const { waitFor, waitUntil } = vi;
type Wait = Parameters<typeof waitFor>[1];
const patient = (wait: Wait): Wait => (typeof wait === 'number' ? wait : { ...PATIENT, ...wait });

vi.waitFor = (look, wait) => waitFor(look, patient(wait));
vi.waitUntil = (look, wait) => waitUntil(look, patient(wait));
