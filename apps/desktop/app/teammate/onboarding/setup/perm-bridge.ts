// How the operating system's permissions stand, as the computer's own program knows it.
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { type PermId, type PermState, readPermState } from '../steps/allow/permissions.ts';

export interface PermBridge {
  /** Whether there is a program to ask. */
  available(): boolean;
  /** Null when it doesn't say. */
  state(): Promise<PermState | null>;
  /** Lets the system ask for it, or opens the page of its settings where it is turned on. */
  open(id: PermId): Promise<void>;
  /** Some permissions count only for a program that has just begun. */
  restart?(): Promise<void>;
}

const log = createLogger('tm-onboard');

export const permBridge: PermBridge = {
  available: () => typeof window !== 'undefined' && window.teammateW3 !== undefined,
  async state() {
    try {
      return readPermState(await window.teammateW3?.invoke('w3:permissions:state'));
    } catch (error) {
      log.debug('[tm-onboard] permissions not read', { code: errCode(error) });
      return null;
    }
  },
  async open(id) {
    await window.teammateW3?.invoke('w3:permissions:open', { id });
  },
  async restart() {
    await window.teammateW3?.invoke('w3:permissions:restart');
  },
};
