// A question to the service that has to be answered one day: lost networks and a busy service only delay it.
import { setTimeout } from 'node:timers/promises';
import { AgentError } from './agent-error.ts';
import { ServiceRefusal } from './service-line.ts';

/** So long does anything wait for a network that stays away. */
export const NETWORK_MS = 10 * 60_000;

/** The question may arrive twice. Fails with the service's refusal, and with "OFFLINE" when the network stays away. */
export async function persistently<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  const until = Date.now() + NETWORK_MS;
  for (let wait = 250; ; wait = Math.min(wait * 2, 8000)) {
    try {
      return await ask();
    } catch (error) {
      signal.throwIfAborted();
      const isAnswer = error instanceof ServiceRefusal && error.status < 500 && error.status !== 429;
      if (isAnswer) throw error;
      if (Date.now() > until) throw new AgentError('OFFLINE', 503);
    }
    await setTimeout(wait, undefined, { signal });
  }
}
