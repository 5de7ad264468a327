// What each row of the person's settings draws. Every area has its own rows in a file of its own.
import type { ComponentType } from 'react';
import { accountRows } from '../account/account-in-settings.ts';
import { appearanceRows } from '../appearance/appearance-in-settings.ts';
import { deviceRows } from '../devices/devices-in-settings.ts';
import { labsRows } from '../labs/labs-in-settings.tsx';
import { photoPeopleRows } from '../photo-people/photo-people-in-settings.tsx';
import { securityRows } from '../security/security-in-settings.tsx';
import { shortcutsRows } from '../shortcuts/shortcuts-in-settings.ts';
import type { StepContext } from '../stack/step-context.ts';
import { thisDeviceRows } from '../this-device/this-device-in-settings.ts';
import { MeRow } from './me-row.tsx';
import type { RowId } from './you-rows.ts';

export type SettingsRow = ComponentType<{ ctx: StepContext }>;
/** A row that isn't there yet draws nothing. */
export type SettingsRows = Readonly<Partial<Record<RowId, SettingsRow>>>;

export const ROW_TABLE: SettingsRows = {
  ...accountRows,
  ...appearanceRows,
  ...deviceRows,
  ...labsRows,
  ...photoPeopleRows,
  ...securityRows,
  ...shortcutsRows,
  ...thisDeviceRows,
  me: MeRow,
};
