// What this area has in the person's settings.
import type { SettingsRows } from '../you/row-table.ts';

export const thisDeviceRows: SettingsRows = {};
