// The teammate's screen has an address of its own, so that Back leads out of it. It is a place like others: whatever opens
// another one closes it.
import { pushAddress, replaceAddress } from '../../core/address/address-bar.ts';
import { useStore } from '../../core/store.ts';
import { isTeammateAddress, TEAMMATE_PATH } from '../place/addressed-teammate.ts';
import { leavePageFor, showAddressedPlace } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { useTeammateFlag } from './teammate-flag.ts';

export interface TeammateRoute {
  /** This person has the teammate. */
  available: boolean;
  open: boolean;
  openScreen(): Promise<void>;
  closeScreen(): void;
}

/** To be used once in the app. */
export function useTeammateRoute(personId: string | null): TeammateRoute {
  const available = useTeammateFlag(personId);
  const open = useStore(place, ({ teammateOpen }) => teammateOpen);
  return { available, open, openScreen, closeScreen };
}

/** What was typed in the open page is saved first. */
export async function openScreen(): Promise<void> {
  if (isTeammateAddress() || !(await leavePageFor({ teammateOpen: true }))) return;
  pushAddress(TEAMMATE_PATH, { lxTeammate: true });
}

/** Goes back to where the person came from; who came by the address alone lands in their files. */
export function closeScreen(): void {
  const isAddressed = isTeammateAddress();
  if (isAddressed && Object(history.state).lxTeammate) {
    history.back();
    return;
  }
  if (isAddressed) replaceAddress('/app/', {});
  void showAddressedPlace();
}
