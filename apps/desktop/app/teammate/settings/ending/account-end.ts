// Ends the person's account and all that this device keeps of them. The application does it: their open pages are its own.
import type { AccountSettingsHost } from '../../../accounts/settings/settings-host.ts';
import { createStore } from '../../../core/store.ts';

/** Null where nobody has handed it over: then no account is ended here. */
export const accountEnd = createStore<AccountSettingsHost['endAccount'] | null>(null);
