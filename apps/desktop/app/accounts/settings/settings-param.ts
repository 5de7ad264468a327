// The open section of the settings in the address, so that a reload comes back to it.
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';

const PARAM = 'settings';

export function readSettingsParam(): string | null {
  return addressQuery().get(PARAM);
}

/** Back never steps through the sections. */
export function writeSettingsParam(section: string): void {
  editQuery((params) => {
    if (params.get(PARAM) === section) return false;
    params.set(PARAM, section);
    return true;
  });
}
