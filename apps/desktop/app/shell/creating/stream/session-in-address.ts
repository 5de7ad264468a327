// While the generation stream is on screen the address names its create session: whoever loads the window anew gets the
// stream back.
import { onAddressChange } from '../../../core/address/address-bar.ts';
import {
  stampCreateSessionIdOnUrl,
  stripCreateSessionIdFromUrl,
} from '../../../core/address/create-session-address.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { createSessionId } from '../create-session.ts';

/** Until the function that it answers is called. */
export function keepSessionInAddress(): () => void {
  if (isLocalContext()) return () => {};
  const write = () => {
    const id = createSessionId.get();
    if (id) stampCreateSessionIdOnUrl(id);
  };
  const ends = [onAddressChange(write), createSessionId.subscribe(write)];
  write();
  return () => {
    for (const end of ends) end();
    stripCreateSessionIdFromUrl();
  };
}
