// What a device says that it is.
import type { ConfirmedKind } from '#shared/teammate/records/trust.ts';

interface Declared {
  kind?: string;
  platform?: string;
}

const COMPUTERS = ['mac', 'darwin', 'windows', 'win32', 'linux'];

export function declaredKindOf({ kind, platform = '' }: Declared): ConfirmedKind {
  // An agent is a computer whatever its platform. A client that names no platform falls through
  // both checks to "phone".
  if (kind === 'agent' || COMPUTERS.includes(platform)) return 'computer';
  return platform === 'web' ? 'browser' : 'phone';
}
