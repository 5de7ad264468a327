// The address of a workspace that is about to be made. It follows from the name and is a free one, until the person wants
// to choose it.
import { useState } from 'react';
import { foldLatinSpecials } from '#shared/text/character-map.ts';
import { HANDLE_SLUG_MAX } from '#shared/text/display-name.ts';
import { fold } from '#shared/text/fold.ts';
import { type AddressState, useAddressCheck } from './settings/use-address-check.ts';

export interface WorkspaceAddress {
  /** As it is going to be; empty while that can't be said. */
  address: string;
  /** What the person has typed in its field; null as long as they leave it to the name. */
  typed: string | null;
  type(text: string): void;
  /** Opens the field. */
  edit(): void;
  check: AddressState;
  /** Undefined lets the service choose. */
  slugForCreate: string | undefined;
}

export function useWorkspaceAddress(name: string): WorkspaceAddress {
  const [typed, setTyped] = useState<string | null>(null);
  const wanted = addressFrom(typed ?? name);
  const check = useAddressCheck(wanted);
  const isRefused = check.state === 'unavailable' || check.state === 'invalid';
  const address = typed === null && isRefused ? (check.suggestions[0] ?? '') : wanted;
  const isSure = typed !== null || isRefused || check.state === 'available';
  return {
    address,
    typed,
    type: setTyped,
    edit: () => setTyped(address),
    check,
    slugForCreate: (isSure && address) || undefined,
  };
}

/** "Café Weiß!" becomes "cafe-weiss". */
export function addressFrom(text: string): string {
  const words = fold(foldLatinSpecials(text)).match(/[a-z\d]+/g) ?? [];
  return words.join('-').slice(0, HANDLE_SLUG_MAX).replace(/-$/, '');
}
