// What the search says of drives that are plugged in.
import type { ReactNode } from 'react';
import { useTranslation } from '../core/words/provider.tsx';
import { DriveWhichLine } from '../teammate/summon/drives/drive-lines.tsx';
import { useDriveChips } from '../teammate/summon/drives/drive-places.ts';
import { PanelDrives } from '../teammate/summon/drives/panel-drives.tsx';
import { sampleRow } from '../teammate/summon/scripted/sample-rows.ts';
import { scriptedMine } from '../teammate/summon/scripted/scripted-mine.ts';

/**
 * One file on no named drive, one on a drive, and one whose drive is away. The drive names are
 * repeated in the `drives` given to PanelDrives, so a renamed drive has to be changed in both
 * places.
 */
const ROWS = [
  sampleRow('Lease.pdf', 'Documents'),
  sampleRow('Harbour.jpg', 'EOS_DIGITAL/DCIM', { drive: 'EOS_DIGITAL' }),
  sampleRow('Archive 2019.zip', 'Old disk', { drive: 'Old disk', away: true }),
];
/**
 * Made once as the module loads, so all renders share this one object.
 */
const { mine } = scriptedMine(ROWS);
// Replaced before anything is drawn, so an answer given in the panel resolves at once and does
// nothing more.
mine.answerDrive = async () => {};

export function DrivePieces(): ReactNode {
  const { t, locale } = useTranslation();
  // The result is used twice: whole by PanelDrives, and by its rows for the lines beneath. Those
  // lines take `places.rows` and not ROWS, so they follow what the hook makes of the samples.
  const places = useDriveChips(ROWS, '');
  return (
    <div style={{ width: 720, maxWidth: '100%' }}>
      <PanelDrives
        t={t}
        locale={locale}
        mine={mine}
        places={places}
        drives={{
          offer: { name: 'EOS_DIGITAL', card: true, encrypted: true },
          more: 1,
          back: ['Old disk'],
          locked: ['Backup', 'Taxes'],
          reading: [{ drive: 'Old disk', pct: 40, leftMin: 12 }],
        }}
      />
      {places.rows.map((row) => (
        <DriveWhichLine key={row.ref} t={t} row={row} />
      ))}
    </div>
  );
}
