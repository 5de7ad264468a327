// The number by which others find the person, as long as the page knows it.
import type { OwnPhone } from '#shared/service/own-account.ts';
import { createStore } from '../../../../core/store.ts';

/** Null before it was read. */
export const ownPhone = createStore<OwnPhone | null>(null);
