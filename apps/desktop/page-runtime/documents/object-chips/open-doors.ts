/** Which of the shell's own screens for objects are there. A chip that leads to one shows only while it is. */
import { onHostMessage } from '../../core/frame/host-link.ts';

const open = new Set<string>();

export function followOpenDoors(): void {
  onHostMessage('doc:configure', ({ doors }) => {
    open.clear();
    for (const door of Array.isArray(doors) ? doors : []) open.add(String(door));
  });
}

export function isDoorOpen(door: string): boolean {
  return open.has(door);
}
