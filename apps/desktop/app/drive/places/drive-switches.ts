// Two features that can be switched off for a window by its address, or on a device by a stored value.

/** Pages are edited on a live canvas. The page runtime reads the same switch by the same rule. */
export function isLiveCanvas(): boolean {
  return isOn('lx_live_canvas');
}

/** The application is walked through by the drive. */
export function isDriveNav(): boolean {
  return isOn('lx_drive');
}

/** "0" is off and "1" is on: in the address first, then as stored. On without either. */
function isOn(name: string): boolean {
  try {
    const asked = new RegExp(`[?&]${name}=([01])(?![a-z\\d])`, 'i').exec(location.search)?.[1];
    return (asked ?? localStorage.getItem(name)) !== '0';
  } catch {
    return true;
  }
}
