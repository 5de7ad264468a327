// What this area has in the person's settings.
import type { SettingsRows } from '../you/row-table.ts';
import { AlertsGroup } from './alerts-group.tsx';
import { LicencesRow } from './credits/licences-row.tsx';
import { ThisDeviceRows } from './this-device-rows.tsx';

export const thisDeviceRows: SettingsRows = {
  thisDevice: ThisDeviceRows,
  alertRows: AlertsGroup,
  credits: LicencesRow,
};
