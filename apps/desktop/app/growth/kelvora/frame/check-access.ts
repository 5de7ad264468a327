import { ask } from '../../../core/service/ask.ts';

/** Whether the service lets the person in. Whatever goes wrong means that it doesn't. */
export async function checkAccess(): Promise<boolean> {
  try {
    await ask('GET /kelvora/access', {}, { silent: true, noRetry: true });
    return true;
  } catch {
    return false;
  }
}
