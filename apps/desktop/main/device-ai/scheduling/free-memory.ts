import { execFile } from 'node:child_process';
import { freemem } from 'node:os';

const KNOWN_FOR_MS = 5000;
const FREE_PAGES = ['Pages free', 'Pages inactive', 'Pages speculative', 'Pages purgeable'];

/** Asks for the memory that programs can still have. macOS has to be asked by a program of its own, which answers later. */
export function osAvailableBytes(platform = process.platform): () => number {
  let known = platform === 'darwin' ? Number.MAX_SAFE_INTEGER : freemem();
  let askedAt = Number.NEGATIVE_INFINITY;
  const probe = () => {
    if (platform !== 'darwin') {
      known = freemem();
      return;
    }
    execFile('/usr/bin/vm_stat', { timeout: 1000 }, (error, text) => {
      const bytes = error ? 0 : readVmStat(text);
      if (bytes > 0) known = bytes;
    });
  };
  probe();
  return () => {
    if (Date.now() - askedAt > KNOWN_FOR_MS) {
      askedAt = Date.now();
      probe();
    }
    return known;
  };
}

export function readVmStat(text: string): number {
  const pageSize = Number(/page size of (\d+)/.exec(text)?.[1] ?? 16_384);
  const pages = FREE_PAGES.map((name) => Number(new RegExp(`${name}:\\s*(\\d+)`).exec(text)?.[1] ?? 0));
  return pageSize * pages.reduce((sum, count) => sum + count, 0);
}
