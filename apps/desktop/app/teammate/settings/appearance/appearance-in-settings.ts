// What this area has in the person's settings.
import type { SettingsRows } from '../you/row-table.ts';
import { AppearanceRow } from './appearance-row.tsx';

export const appearanceRows: SettingsRows = { appearance: AppearanceRow };
