import { ApiError } from '../../../core/service/api-client.ts';
import { ask } from '../../../core/service/ask.ts';

/** Whether the service lets the person in, whatever its answer says. All that goes wrong means that it doesn't. */
export async function checkAccess(): Promise<boolean> {
  try {
    await ask('GET /kelvora/access', {}, { silent: true, noRetry: true });
    return true;
  } catch (failure) {
    return failure instanceof ApiError && failure.code === 'NOT_JSON';
  }
}
