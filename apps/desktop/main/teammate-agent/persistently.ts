// A question to the service that has to be answered one day: lost networks and a busy service only delay it.
import { untilAnswered } from '#shared/teammate/transfer/patience.ts';
import { AgentError } from './agent-error.ts';

/** The question may arrive twice. Fails with the service's refusal, and with "OFFLINE" when the network stays away. */
export async function persistently<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  try {
    return await untilAnswered(ask, signal);
  } catch (error) {
    signal.throwIfAborted();
    throw 'status' in Object(error) ? error : new AgentError('OFFLINE', 503);
  }
}
