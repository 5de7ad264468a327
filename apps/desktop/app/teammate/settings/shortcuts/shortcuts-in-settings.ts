// What this area has in the person's settings.
import type { SettingsRows } from '../you/row-table.ts';
import { ShortcutRows } from './shortcut-rows.tsx';

export const shortcutsRows: SettingsRows = { shortcutRows: ShortcutRows };
