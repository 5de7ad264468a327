// Hands the teammate product's events of the sync socket on, and tells when some were missed.

import type { SyncSocket } from './sync-socket.ts';
import { READY_WINDOW_MS, readyWatch, SeqTracker, type TeammateSocketEvent } from './teammate-events.ts';

export interface TeammateLine {
  /** Hears until the function that it answers is called; at once, when there is a connection. */
  onTeammateEvent(hear: (event: TeammateSocketEvent) => void): () => void;
}

export function createTeammateLine() {
  const hearers = new Set<(event: TeammateSocketEvent) => void>();
  const tell = (event: TeammateSocketEvent) => {
    // Goes through a copy, so hearers may come or go while they are told. One that is removed
    // meanwhile still hears this event.
    for (const hear of [...hearers]) hear(event);
  };
  const teammateSeq = new SeqTracker();
  // Turns true with the first ready event, not with the connection. Until then no resync is told,
  // except for a gap in the numbers.
  let teammateConnectedOnce = false;
  let isConnected = false;
  const connection = (connected: boolean): void => {
    isConnected = connected;
    tell({ type: 'connection', connected });
  };
  const watch = readyWatch({
    now: () => performance.now(),
    setTimer: (run, ms) => setTimeout(run, ms),
    clearTimer: (timer) => clearTimeout(timer),
    onMissed: () => teammateConnectedOnce && tell({ type: 'resync', reason: 'reconnect' }),
    windowMs: READY_WINDOW_MS,
  });

  return {
    onTeammateEvent(hear: (event: TeammateSocketEvent) => void) {
      hearers.add(hear);
      // The set holds a function once, even if it is added twice, and the first removal ends both.
      if (isConnected) hear({ type: 'connection', connected: true });
      return () => void hearers.delete(hear);
    },

    listen(line: SyncSocket): void {
      line.on('connect', () => {
        watch.connected();
        connection(true);
      });
      line.on('disconnect', () => {
        watch.disconnected();
        connection(false);
      });
      line.on('teammate:ready', ({ epoch, seq }) => {
        watch.ready();
        // The number before the one to come is the last one sent: was it here?
        const missed = teammateConnectedOnce && teammateSeq.note(epoch, seq - 1) !== 'old';
        teammateSeq.baseline(epoch, seq);
        teammateConnectedOnce = true;
        if (missed) tell({ type: 'resync', reason: 'ready' });
      });
      for (const type of ['ask', 'update', 'choice'] as const) {
        line.on(`teammate:${type}`, (data) => {
          // After 7, a 10 is a gap: the resync is told first, then the event itself. An 8 that
          // comes later counts as old and is dropped.
          const place = teammateSeq.note(data.epoch, data.seq);
          if (place === 'old') return;
          if (place === 'gap') tell({ type: 'resync', reason: 'gap' });
          tell({ type, data });
        });
      }
      line.on('teammate:team-changed', (data) => tell({ type: 'team-changed', data: { ...data } }));
      line.on('teammate:team-joined', (data) => tell({ type: 'team-joined', data: { ...data } }));
    },

    // Hearers stay and are told nothing. The next ready event counts as the first again.
    forget(): void {
      watch.disconnected();
      teammateSeq.reset();
      teammateConnectedOnce = false;
      isConnected = false;
    },
  };
}
