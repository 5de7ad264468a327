// Whether this phone's program may search photos: the service says from which version on.
import { useEffect, useState } from 'react';
import { type PhoneMediaConfig, phoneMediaConfig } from './media-config.ts';

const VERSION = /^\d+\.\d+\.\d+$/;

/** `shell` is null outside a phone's program. */
export function phoneMediaAllowed(config: PhoneMediaConfig | null, shell: string | null): boolean {
  const { enabled, minShell } = config?.phoneMedia ?? {};
  if (enabled !== true) return false;
  if (shell === null) return true;
  if (!VERSION.test(minShell ?? '') || !VERSION.test(shell)) return false;
  return compareShellVersions(shell, minShell!) >= 0;
}

export function compareShellVersions(one: string, other: string): number {
  const [a, b] = [one, other].map((version) => version.split('.').map(Number)) as [number[], number[]];
  const at = a.findIndex((part, index) => part !== b[index]);
  return at < 0 ? 0 : a[at]! - b[at]!;
}

/** False until it is known. */
export function usePhoneMediaGate(shell: string | null, wanted = true): boolean {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    if (!wanted) return;
    let isLeft = false;
    void phoneMediaConfig().then((config) => !isLeft && setOpen(phoneMediaAllowed(config, shell)));
    return () => {
      isLeft = true;
    };
  }, [shell, wanted]);
  return isOpen;
}
