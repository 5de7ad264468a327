// How many asks of others wait on the person: the sidebar says so while they work on something else.
import { createStore } from '../store.ts';

/** 0 until somebody has read them in this window. */
export const waitingAsks = createStore(0);
