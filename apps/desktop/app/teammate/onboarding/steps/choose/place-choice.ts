// Which places of this computer the search reads, while the person chooses them, and what has to be done afterwards.
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';

export type Place = Pick<OwnFolder, 'path' | 'name' | 'place'>;

export interface PlaceOption {
  path: string;
  name: string;
  /** "documents", "desktop" or another place that everybody has, or "other". */
  place: string;
  /** Offered by the computer, read before this run, or added in it. */
  from: 'preset' | 'kept' | 'picked';
}

export interface PlaceChoice {
  options: readonly PlaceOption[];
  /** Paths. */
  on: readonly string[];
  /** Everything in the home folder. */
  whole: boolean;
  /** Those that were added in this run. */
  picked?: readonly string[];
}

export interface StartPlan {
  fullDisk: boolean;
  wide: boolean;
  read: readonly PlaceOption[];
  photos: boolean;
  /** Read until now, and not to be read any more. */
  drop: readonly string[];
}

/** `chosenBefore`: nothing is ticked but what the person has chosen then. */
export function initialChoice(
  offered: readonly Place[],
  kept: readonly Place[],
  chosenBefore: boolean,
): PlaceChoice {
  const isKept = (path: string) => kept.some((folder) => folder.path === path);
  const isOffered = (path: string) => offered.some((place) => place.path === path);
  const options = [
    ...offered.map((place) => optionOf(place, isKept(place.path) ? 'kept' : 'preset')),
    ...kept.filter(({ path }) => !isOffered(path)).map((folder) => optionOf(folder, 'kept')),
  ];
  const on = options.map(({ path }) => path).filter((path) => !chosenBefore || isKept(path));
  return { options: ordered(options), on, whole: false };
}

/** The places that aren't one of these folders, nor in one. */
export function outside<P extends Place>(folders: readonly string[], places: readonly P[]): P[] {
  const isIn = (path: string, folder: string) =>
    path === folder || (path.startsWith(folder) && /^[\\/]/.test(path.slice(folder.length)));
  return places.filter(({ path }) => !folders.some((folder) => isIn(path, folder)));
}

/** The folder, which the person has just picked, is read, too. */
export function addPicked(choice: PlaceChoice, folder: Place): PlaceChoice {
  const { path } = folder;
  const { options, picked = [] } = choice;
  const known = options.find((option) => option.path === path);
  const isNew = known?.from !== 'kept' && !picked.includes(path);
  return {
    ...choice,
    options: known ? options : ordered([...options, optionOf(folder, 'picked')]),
    on: isOnPlace(choice, path) ? choice.on : [...choice.on, path],
    ...(isNew && { picked: [...picked, path] }),
  };
}

export function togglePlace(choice: PlaceChoice, path: string): PlaceChoice {
  const on = isOnPlace(choice, path) ? choice.on.filter((one) => one !== path) : [...choice.on, path];
  return { ...choice, on };
}

export function isOnPlace({ on }: PlaceChoice, path: string): boolean {
  return on.includes(path);
}

export function readsPictures(choice: PlaceChoice): boolean {
  return choice.whole || startPlan(choice, []).photos;
}

export function startPlan(choice: PlaceChoice, kept: readonly Place[]): StartPlan {
  const { options, whole } = choice;
  const read = options.filter(({ path }) => isOnPlace(choice, path));
  const isLeft = (path: string) => options.some((option) => option.path === path) && !isOnPlace(choice, path);
  return {
    fullDisk: whole,
    wide: whole,
    read,
    photos: read.some(({ place }) => place === 'pictures'),
    drop: whole ? [] : kept.map(({ path }) => path).filter(isLeft),
  };
}

function optionOf({ path, name, place }: Place, from: PlaceOption['from']): PlaceOption {
  return { path, name: name || baseName(path), place: place ?? 'other', from };
}

export function baseName(path: string): string {
  return path.split(/[\\/]/).findLast(Boolean) ?? path;
}

const ORDER = ['workspace', 'documents', 'desktop', 'downloads', 'pictures'];

/** The places that everybody has come first, the others by their names. */
function ordered(options: readonly PlaceOption[]): PlaceOption[] {
  const rank = ({ place }: PlaceOption) => ORDER.indexOf(place) + 1 || ORDER.length + 1;
  return options.toSorted((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name));
}
