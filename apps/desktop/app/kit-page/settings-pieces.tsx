// The teammate's settings: their rows, each over a host that plays its case. Every area has a file of its own.
import type { ReactNode } from 'react';
import { AccountPieces } from './settings/account-pieces.tsx';
import { DevicePieces } from './settings/device-pieces.tsx';
import { PhonePieces } from './settings/phone-pieces.tsx';
import { YouPieces } from './settings/you-pieces.tsx';

export function SettingsPieces(): ReactNode {
  return (
    <>
      <YouPieces />
      <AccountPieces />
      <DevicePieces />
      <PhonePieces />
    </>
  );
}
