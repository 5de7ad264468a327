// Waits for a folder that was just shared: a look that begins before its files were read finds none of them.
import { pause } from '../../../core/pause.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';

const READING_MS = 15_000;
const LOOK_MS = 400;

/** What lies in a file tells whether it fits, and whether it is private. Of a large folder, not everything is waited for. */
export async function untilRead(host: TeammateHost, paths?: readonly string[]): Promise<void> {
  const end = Date.now() + READING_MS;
  while (Date.now() < end) {
    const folders = (await host.folders?.().catch(() => null)) ?? [];
    const isReading = folders.some(
      ({ path, indexing, total }) => (paths?.includes(path) ?? true) && (indexing || !total),
    );
    if (!isReading) return;
    await pause(LOOK_MS);
  }
}
