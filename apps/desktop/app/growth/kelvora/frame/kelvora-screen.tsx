// The console at its address, below which each view has one of its own.
import type { ReactNode } from 'react';
import { useAddress } from '../../../core/address/use-address.ts';
import { KelvoraShell } from './kelvora-shell.tsx';

export function KelvoraScreen(): ReactNode {
  return <KelvoraShell path={useAddress().path} />;
}
