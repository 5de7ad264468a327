// What this computer is called in texts: a Mac, a PC, or just a computer.
import { shellCapabilities } from '../host/host.ts';

/** What the workspace on this computer is called here: on this Mac, on this PC, or on this computer. */
export function localWorkspaceNameI18nKey(): string {
  return `localWorkspace.name.${KINDS[platformForName()]}`;
}

/** The heading of what can be made there. */
export function localWorkspaceNewI18nKey(): string {
  return `localWorkspace.new.${KINDS[platformForName()]}`;
}

const KINDS = { darwin: 'mac', win32: 'pc', other: 'computer' };

/** The kind of this computer, for texts that name it. */
export function platformForName(): 'darwin' | 'win32' | 'other' {
  const system = shellCapabilities()?.platform.os ?? navigator.platform;
  if (/^(?:darwin|mac)/i.test(system)) return 'darwin';
  return /^win/i.test(system) ? 'win32' : 'other';
}
