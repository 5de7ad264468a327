// The search over one's own files, over files that exist only here: as a page, and as the window of its own would have it.
import { type ReactNode, useState } from 'react';
import { SummonPanel } from '../teammate/summon/panel/summon-panel.tsx';
import { scriptedMine } from '../teammate/summon/scripted/scripted-mine.ts';
import { DrivePieces } from './drive-pieces.tsx';
import { FolderPieces } from './folder-pieces.tsx';
import { KitRow } from './kit-row.tsx';

export function SummonPieces(): ReactNode {
  const [{ host }] = useState(scriptedMine);
  const [height, setHeight] = useState(0);
  return (
    <>
      <KitRow name="As a page">
        <div style={{ width: 720, maxWidth: '100%', height: 420 }}>
          <SummonPanel host={host} open home onClose={() => {}} />
        </div>
      </KitRow>
      <KitRow name={`In a window of its own, which would like to be ${height} px high`}>
        <div style={{ display: 'flex', width: 520, maxWidth: '100%', maxHeight: 320 }}>
          <SummonPanel host={host} open variant="window" onClose={() => {}} onHeight={setHeight} />
        </div>
      </KitRow>
      <KitRow name="Drives">
        <DrivePieces />
      </KitRow>
      <KitRow name="Folders">
        <FolderPieces />
      </KitRow>
    </>
  );
}
