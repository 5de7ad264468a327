// The create session in progress: from the first step of a create flow until it ends.
import { createStore } from '../store.ts';

/** Its id, also in the address as `cs`; null while nothing is being created. */
export const createSessionId = createStore<string | null>(null);
