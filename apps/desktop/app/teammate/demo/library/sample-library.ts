// The files of the sample people: about a small studio at a harbour, its clients and the lives around it. Rows, answers and
// files are all made of it, so that what a row says stands in the file that opens.
import { extensionOf } from '#shared/files/file-kind.ts';
import type { LibraryFile, LibraryOwner } from '../world/world.ts';
import { paperText } from './paper-text.ts';
import { CERAMICS } from './papers/ceramics.ts';
import { AT_HOME } from './papers/home.ts';
import { LEASES } from './papers/leases.ts';
import { MONEY_AND_PAPERS } from './papers/money.ts';
import { OFFICE } from './papers/office.ts';
import { PEOPLE } from './papers/people.ts';
import { PROJECTS } from './papers/projects.ts';
import { WORK } from './papers/work.ts';
import { ADAS_PHOTOS, BENS_PHOTOS, CHIARAS_PHOTOS } from './photos.ts';
import { withDates } from './sample-dates.ts';
import type { SampleSource } from './sample-source.ts';

const OWNED: Readonly<Record<LibraryOwner, readonly SampleSource[]>> = {
  ada: [...WORK, ...AT_HOME, ...MONEY_AND_PAPERS, ...ADAS_PHOTOS],
  ben: [...LEASES, ...OFFICE, ...BENS_PHOTOS],
  chiara: [...PROJECTS, ...CHIARAS_PHOTOS],
  dana: PEOPLE,
  emil: CERAMICS,
};

const DAY_MS = 24 * 3_600_000;
const PAPERS = new Set(['pdf', 'docx', 'xlsx']);

let made: { now: number; files: readonly LibraryFile[] } | undefined;

/** `now`: the day from which their dates are counted back. */
export function sampleLibrary(now: number): readonly LibraryFile[] {
  if (made?.now !== now) {
    const files = (Object.keys(OWNED) as LibraryOwner[]).flatMap((owner) =>
      OWNED[owner].map((source) => fileOf(source, owner, now)),
    );
    made = { now, files };
  }
  return made.files;
}

export function libraryFile(ref: string, now: number): LibraryFile | undefined {
  return sampleLibrary(now).find((file) => file.ref === ref);
}

/** As it was written down, with its dates. Undefined for a ref that nobody has. */
export function sourceText(ref: string, now: number): string | undefined {
  const source = Object.values(OWNED)
    .flat()
    .find((one) => one.ref === ref);
  return source && withDates(source.text, new Date(dayOf(source, now)));
}

function fileOf(source: SampleSource, owner: LibraryOwner, now: number): LibraryFile {
  const { ref, folder, facts = {}, picture, sensitive } = source;
  const at = dayOf(source, now);
  const dated = (text: string): string => withDates(text, new Date(at));
  const name = dated(source.name);
  const text = dated(source.text);
  return {
    ref,
    name,
    folder,
    owner,
    days: Math.round((now - at) / DAY_MS),
    text: PAPERS.has(extensionOf(name)) ? paperText(text) : text,
    facts: Object.fromEntries(Object.entries(facts).map(([field, value]) => [field, dated(value)])),
    ...(picture && { picture }),
    ...(sensitive && { sensitive }),
  };
}

/** In the middle of that day, so that every time zone has the same one. */
function dayOf({ day, yearsBack = 0 }: SampleSource, now: number): number {
  if (typeof day === 'number') return now - day * DAY_MS;
  const yearNow = new Date(now).getUTCFullYear();
  const at = (year: number): number => Date.parse(`${year}-${day}T11:00:00Z`);
  if (day.length > 5) return Date.parse(`${day}T11:00:00Z`);
  return at(yearNow - yearsBack - (at(yearNow) < now - DAY_MS ? 0 : 1));
}
