// The socket to the service's sync namespace, opened with a ticket. It connects again by itself whenever it is lost.
import { io, type Socket } from 'socket.io-client';
import type { ServiceToShell, ShellToService } from '#shared/service/sync-events.ts';
import { fetchWsTicket, getServerUrl } from './sync-address.ts';

type Line = Socket<ServiceToShell, ShellToService>;

/** What the sync client needs of it. */
export type SyncSocket = Pick<Line, 'connected' | 'on' | 'off' | 'emit' | 'connect' | 'disconnect'>;

const REFUSED_AGAIN_MS = 5000;

export function openSyncSocket(): SyncSocket {
  const socket: Line = io(getServerUrl(), {
    transports: ['websocket', 'polling'],
    withCredentials: true,
    reconnectionDelay: 500,
    reconnectionDelayMax: 5000,
    auth: (give) => void fetchWsTicket().then((ticket) => give(ticket ? { ticket } : {})),
  });
  // After a refusal and a goodbye from the service, the library itself gives up.
  const tryLater = () => setTimeout(() => socket.active || socket.connect(), REFUSED_AGAIN_MS);
  socket.on('connect_error', () => socket.active || tryLater());
  socket.on('disconnect', (reason) => reason === 'io server disconnect' && tryLater());
  return socket;
}
