// What this area has in the person's settings.
import { ConfirmDeleteAccountStep } from '../ending/confirm-delete-account.tsx';
import type { Steps } from '../stack/steps.ts';
import type { SettingsRows } from '../you/row-table.ts';
import { confirmGroupStep, confirmOlderStep } from './confirm-sign-out.tsx';
import { DeviceList } from './device-list.tsx';

export const deviceRows: SettingsRows = { deviceList: DeviceList };

/** By name, or by the kind that stands before an id. */
export const deviceSteps: Steps = {
  'confirm-group': confirmGroupStep,
  'confirm-older': confirmOlderStep,
  'confirm-delete-account': ConfirmDeleteAccountStep,
};
