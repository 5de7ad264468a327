// The alert room of the operator dashboard: the service nudges everybody in it when something has gone wrong.
import type { SysAdminNudge } from '#shared/service/sync-events.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { SyncSocket } from './sync-socket.ts';

export interface DashboardHandlers {
  onNudge(nudge: { kind: 'error' | 'incident' | 'alert'; ts: number }): void;
  /**
   * Also called once while joining, with the state at that moment.
   */
  onConnectionChange(connected: boolean): void;
}

export interface OperatorRoom {
  joinSysAdminDashboard(handlers: DashboardHandlers): void;
  leaveSysAdminDashboard(): void;
}

/**
 * A nudge of a kind that isn't listed here is dropped without a word.
 */
const KINDS = ['error', 'incident', 'alert'] as const;

const log = createLogger('sync');

/** `socket` gives the open one, or null. */
export function createOperatorRoom(socket: () => SyncSocket | null): OperatorRoom {
  // The listeners look this up when something arrives, so they serve whoever joined last, and
  // nobody once it is null.
  let handlers: DashboardHandlers | null = null;
  let stopListening = () => {};

  function listen(line: SyncSocket): void {
    const nudged = ({ kind, ts }: SysAdminNudge) => {
      const known = KINDS.find((name) => name === kind);
      // A time that is no number is replaced by the moment of arrival.
      if (known) handlers?.onNudge({ kind: known, ts: typeof ts === 'number' ? ts : Date.now() });
    };
    const connected = () => {
      // Asks for the room at each connect, so a line that drops and comes back joins again by
      // itself.
      line.emit('sys-admin:join');
      handlers?.onConnectionChange(true);
    };
    const disconnected = () => handlers?.onConnectionChange(false);
    line.on('sys-admin:nudge', nudged);
    line.on('connect', connected);
    line.on('disconnect', disconnected);
    // Taking a listener off needs the very function that was put on, hence the three constants
    // kept in this closure.
    stopListening = () => {
      line.off('sys-admin:nudge', nudged);
      line.off('connect', connected);
      line.off('disconnect', disconnected);
    };
  }

  return {
    joinSysAdminDashboard(given) {
      handlers = given;
      const line = socket();
      if (line) {
        // Whoever joins twice would otherwise get each nudge twice.
        stopListening();
        listen(line);
      }
      const isConnected = line?.connected === true;
      // A line that is already open has its connect event behind it, so the room is asked for
      // here.
      if (isConnected) line!.emit('sys-admin:join');
      given.onConnectionChange(isConnected);
      log.debug('[sys-admin-nudge] joined dashboard room', isConnected);
    },
    leaveSysAdminDashboard() {
      try {
        const line = socket();
        if (line?.connected) line.emit('sys-admin:leave');
        stopListening();
      } catch (error) {
        log.warn('[sys-admin-nudge] leave failed', (error as Error).message);
      } finally {
        // Runs after a failure, too, so the handlers given up hear nothing more.
        stopListening = () => {};
        handlers = null;
      }
    },
  };
}
