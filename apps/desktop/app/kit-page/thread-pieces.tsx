// The teammate's threads, each piece over a host that plays its case.
import type { ReactNode } from 'react';
import { CompanionPieces } from './threads/companion-pieces.tsx';
import { DockPieces } from './threads/dock-pieces.tsx';
import { FilePieces } from './threads/file-pieces.tsx';
import { GivenPieces } from './threads/given-pieces.tsx';
import { RailPieces } from './threads/rail-pieces.tsx';
import { RowPieces } from './threads/row-pieces.tsx';
import { ScreenPieces } from './threads/screen-pieces.tsx';
import { SourcePieces } from './threads/source-pieces.tsx';

/**
 * The order here is the order on the page. The groups get no props and share nothing through this
 * component, so one can be moved or left out without touching the others. The fragment adds no
 * element around them.
 */
export function ThreadPieces(): ReactNode {
  return (
    <>
      <ScreenPieces />
      <RailPieces />
      <RowPieces />
      <GivenPieces />
      <DockPieces />
      <SourcePieces />
      <FilePieces />
      <CompanionPieces />
    </>
  );
}
