// The person's files of the demo as their search knows them. What a row says stands in the file that opens.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { mockVisualDecoys, tripRows } from '../pictures/trip.ts';
import { ME } from '../world/cast.ts';
import { kindOf } from '../world/make-world.ts';
import type { LibraryFile, World } from '../world/world.ts';
import { visualRows } from './visual-rows.ts';

const DAY_MS = 24 * 3600_000;
/** As a phone's pictures are once they are small enough to send. */
const PHOTO_BYTES = 140_000;
/** What was changed lately is looked for more often. */
const FADES_DAYS = 400;

/** `snippet` is all that the file says. */
export async function sampleRows({ t0, settings }: World): Promise<FindRow[]> {
  const [{ sampleLibrary }, { documentBytes }] = await Promise.all([
    import('../library/sample-library.ts'),
    import('../library/library-file-body.ts'),
  ]);
  const files = sampleLibrary(t0).filter(({ owner }) => owner === ME);
  const rows = files.map((file) =>
    rowOf(file, t0, isDrawn(file) ? PHOTO_BYTES : documentBytes(file, t0).length),
  );
  const shown = settings.visual ? [...visualRows(t0), ...mockVisualDecoys(t0)] : [];
  return [...rows, ...tripRows().map(withLabels), ...shown];
}

/** People look for what they remember seeing. */
function withLabels(row: FindRow): FindRow {
  const labels = row.why?.flatMap(({ labels = [] }) => labels) ?? [];
  return { ...row, snippet: [row.snippet, labels.join(', ')].join('\n') };
}

const isDrawn = ({ picture, name }: LibraryFile): boolean => Boolean(picture) || name.endsWith('.m4a');

function rowOf(
  { ref, name, folder, days, text, picture, sensitive = [] }: LibraryFile,
  t0: number,
  sizeBytes: number,
): FindRow {
  const [shows] = text.split('\n');
  return {
    ref,
    name,
    folder,
    kind: kindOf(name),
    sizeBytes,
    modifiedAt: new Date(t0 - days * DAY_MS).toISOString(),
    snippet: text,
    score: Math.max(0.3, 0.9 - days / FADES_DAYS),
    ...(picture && shows && { look: { tags: [shows] } }),
    ...(sensitive.length > 0 && { sensitive }),
  };
}
