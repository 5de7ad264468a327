// Listens in where a host receives files, and tells the arrivals how far each has come. The host works as before.
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { publishArrival } from './bus.ts';

const TAPPED = Symbol('tapped');

type Receive = TeammateHost['receive'] & { [TAPPED]?: true };

function tapped(receive: TeammateHost['receive']): Receive {
  const tap: Receive = async (ask, targetId, options = {}) => {
    const now = () => performance.now();
    try {
      const file = await receive(ask, targetId, {
        ...options,
        onHeader(header) {
          options.onHeader?.(header);
          const { type, entries, kind } = header;
          publishArrival(targetId, { is: 'header', type, entries: entries.length, kind, at: now() });
        },
        onPaint(paint) {
          try {
            options.onPaint?.(paint);
          } catch {
            // It is painted here all the same.
          }
          publishArrival(targetId, { is: 'paint', paint, at: now() });
        },
      });
      publishArrival(targetId, { is: 'verified', timings: file.timings, at: now() });
      return file;
    } catch (error) {
      publishArrival(targetId, { is: 'failed', at: now() });
      throw error;
    }
  };
  tap[TAPPED] = true;
  return tap;
}

const isTapped = ({ receive }: TeammateHost): boolean => (receive as Receive)[TAPPED] === true;

/** Listens to the host itself, until the function that it answers is called; null where it is heard already, or can't be. */
export function installWowArrivals(host: TeammateHost): (() => void) | null {
  if (typeof host.receive !== 'function' || isTapped(host)) return null;
  const before = Object.getOwnPropertyDescriptor(host, 'receive');
  const tap = tapped(host.receive.bind(host));
  try {
    host.receive = tap;
  } catch {
    return null;
  }
  return () => {
    if (host.receive !== tap) return;
    if (before) Object.defineProperty(host, 'receive', before);
    else delete (host as Partial<TeammateHost>).receive;
  };
}
