// Private Mode: the person works in the workspace on this computer, and nothing they ask of Vyr leaves it.
import { isLocalContext, localWorkspaceBridge, shellCapabilities } from './host.ts';

/** Enters or leaves the workspace on this computer. Where there is none, nothing happens. */
export async function setPrivateModeOn(isOn: boolean): Promise<void> {
  const bridge = localWorkspaceBridge();
  if (!bridge || isOn === isLocalContext()) return;
  if (isOn) await bridge.enter();
  else await bridge.exit(null);
}

/** What the workspace on this computer is called here: on this Mac, on this PC, or on this computer. */
export function localWorkspaceNameI18nKey(): string {
  return `localWorkspace.name.${{ darwin: 'mac', win32: 'pc', other: 'computer' }[platformForName()]}`;
}

/** The kind of this computer, for texts that name it. */
export function platformForName(): 'darwin' | 'win32' | 'other' {
  const system = shellCapabilities()?.platform.os ?? navigator.platform;
  if (/^(?:darwin|mac)/i.test(system)) return 'darwin';
  return /^win/i.test(system) ? 'win32' : 'other';
}
