// A small Drive for trying what people do who have their files there: everybody who is signed in finds the same eight.
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { DriveFile } from '#shared/teammate/records/drive-files.ts';
import type { DriveRoutes } from '#shared/teammate/routes.ts';
import { mediaTypeOf } from '../../desktop/main/local-api/media-types.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

/**
 * Resolved from the module's own address, so the working directory of the service doesn't matter.
 */
const FOLDER = fileURLToPath(new URL('sample/drive', import.meta.url));
const DAY_MS = 24 * 3600_000;

/** With the days since each was changed. */
const FILES: readonly [name: string, days: number][] = [
  ['Ideas for the Book evening.md', 1],
  ['Quote for the studio lamps.pdf', 4],
  ['Packing list Lofoten.txt', 9],
  ['Studio costs 2025.csv', 12],
  ['Minutes, meeting of tenants.txt', 31],
  ['Letter about the kitchen window.docx', 54],
  ['Receipt for the rental deposit.pdf', 310],
  ['Floor plan Harbour Street 7.pdf', 332],
];

/**
 * A file's id is its position in FILES, written as text. The list hands it out and the download
 * route turns it back into an index, so a change to the order of FILES changes what an id opens.
 */
export function sampleDriveRoutes(): RoutesFor<DriveRoutes> {
  return {
    'GET /teammate/drive/files': signedIn(async () => ({ files: await Promise.all(FILES.map(fileOf)) })),
    'GET /teammate/drive/files/:file': signedIn(async ({ param }) => {
      // The parameter serves as an index and no part of it gets into the path that is read. '8'
      // lies past the end and 'abc' becomes NaN; both find nothing, and the empty array leaves the
      // name undefined, which gives the 404.
      const [name] = FILES[Number(param('file'))] ?? [];
      if (!name) return refusal(404, 'Not Found');
      return new Response(new Uint8Array(await readFile(join(FOLDER, name))), {
        headers: { 'Content-Type': 'application/octet-stream', 'X-Content-Type-Options': 'nosniff' },
      });
    }),
  };
}

/**
 * Called by map, which passes the index as second argument. The size comes from the disk, so it
 * agrees with what a download delivers.
 */
async function fileOf([name, days]: (typeof FILES)[number], at: number): Promise<DriveFile> {
  const { size } = await stat(join(FOLDER, name));
  return {
    id: String(at),
    name,
    type: mediaTypeOf(name).replace(/;.*/, ''),
    sizeBytes: size,
    modifiedAt: new Date(Date.now() - days * DAY_MS).toISOString(),
  };
}
