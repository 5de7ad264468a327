// What the settings say of the device in front of the person. Each row draws nothing where it has no say.
import type { ReactNode } from 'react';
import { NameRow } from '../devices/name-row.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { VersionRow } from '../versions/version-row.tsx';
import type { SettingsRow } from '../you/row-table.ts';
import { PhoneModelRow } from './phone-model-row.tsx';
import { PickerAlbumRow } from './picker-album-row.tsx';
import { SecretStoreRow } from './secret-store-row.tsx';

const ROWS: readonly SettingsRow[] = [NameRow, VersionRow, PickerAlbumRow, PhoneModelRow, SecretStoreRow];

export function ThisDeviceRows({ ctx }: { ctx: StepContext }): ReactNode {
  return ROWS.map((Row, at) => <Row key={at} ctx={ctx} />);
}
