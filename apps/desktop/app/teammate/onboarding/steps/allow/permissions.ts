// What the operating system has to allow, so that files are found and people hear of asks. Which of it there is depends on the
// system; how it stands, the computer's own program says.

export type PermPlatform = 'mac' | 'win' | 'other';

export type PermId =
  | 'folder-documents'
  | 'folder-desktop'
  | 'folder-downloads'
  | 'photos'
  | 'notify-alerts'
  | 'input-monitoring'
  | 'full-disk';

/** "todo": nobody has asked yet. */
export type PermStatus = 'on' | 'todo' | 'denied' | 'needs-restart' | 'unavailable';

/** In the first run, or whenever the person opens the sheet of permissions afterwards. */
export type PermMoment = 'first-run' | 'later';

export type PermStatuses = Partial<Record<PermId, PermStatus>>;
type Stamps = Partial<Record<PermId, number>>;

/** When each was asked for, and when the person said no. */
export interface PermMemory {
  asked: Stamps;
  declined: Stamps;
}

export interface PermState {
  platform: PermPlatform;
  statuses: PermStatuses;
  memory: PermMemory;
  /** The one whose answer the program waits for. */
  watching: PermId | null;
}

export interface PermissionRow {
  id: PermId;
  /** Texts of the first run, filled with the `key` of the search. */
  titleKey: string;
  whyKey: string;
  need?: 'extra';
}

interface Permission {
  on: readonly PermPlatform[];
  /** The first run asks for it. */
  first: boolean;
  need?: 'extra';
}

const MAC: readonly PermPlatform[] = ['mac'];

/** In the order in which they are asked for. */
const PERMISSIONS: Readonly<Record<PermId, Permission>> = {
  'folder-documents': { on: MAC, first: true },
  'folder-desktop': { on: MAC, first: true },
  'folder-downloads': { on: MAC, first: true },
  'notify-alerts': { on: ['mac', 'win'], first: true },
  photos: { on: MAC, first: true, need: 'extra' },
  'input-monitoring': { on: MAC, first: false, need: 'extra' },
  'full-disk': { on: MAC, first: false, need: 'extra' },
};

const IDS = Object.keys(PERMISSIONS) as PermId[];
const STATUSES: ReadonlySet<unknown> = new Set<PermStatus>([
  'on',
  'todo',
  'denied',
  'needs-restart',
  'unavailable',
]);

export function isPermId(value: unknown): value is PermId {
  return typeof value === 'string' && Object.hasOwn(PERMISSIONS, value);
}

export function isPermStatus(value: unknown): value is PermStatus {
  return STATUSES.has(value);
}

export function isOn(status: PermStatus | undefined): boolean {
  return status === 'on';
}

export function askablePermissions(platform: PermPlatform): PermId[] {
  return IDS.filter((id) => PERMISSIONS[id].on.includes(platform));
}

export function onboardingPermissions(platform: PermPlatform): PermId[] {
  return askablePermissions(platform).filter((id) => PERMISSIONS[id].first);
}

/** Later, whatever was asked for once can be turned on, too. */
export function rowsFor(
  platform: PermPlatform,
  statuses: PermStatuses,
  where: PermMoment,
  { asked, declined }: PermMemory,
): PermissionRow[] {
  const first = onboardingPermissions(platform);
  const wanted =
    where === 'first-run'
      ? first
      : askablePermissions(platform).filter((id) => first.includes(id) || asked[id] || declined[id]);
  return wanted.filter((id) => (statuses[id] ?? 'unavailable') !== 'unavailable').map(rowOf);
}

/** How many are still open. Whoever has turned one down isn't asked about it again. */
export function quietCount(
  platform: PermPlatform,
  statuses: PermStatuses,
  where: PermMoment,
  memory: PermMemory,
): number {
  const open = rowsFor(platform, statuses, where, memory).filter(({ id }) => !isOn(statuses[id]));
  return open.filter(({ id }) => !memory.declined[id]).length;
}

function rowOf(id: PermId): PermissionRow {
  const { need } = PERMISSIONS[id];
  return { id, titleKey: `tmo.perm2.title.${id}`, whyKey: `tmo.perm2.why.${id}`, ...(need && { need }) };
}

/** A time that no clock shows is none. */
const NEVER = 4_000_000_000_000;

/** Null when there are none. */
export function stamps(stored: unknown): Stamps | null {
  const read = entriesOf(stored).flatMap(([id, at]) =>
    isPermId(id) && typeof at === 'number' && at > 0 && at < NEVER ? [[id, Math.round(at)] as const] : [],
  );
  return read.length > 0 ? Object.fromEntries(read) : null;
}

export function readPermMemory(stored: unknown): PermMemory {
  const { asked, declined } = Object(stored) as Partial<Record<keyof PermMemory, unknown>>;
  return { asked: stamps(asked) ?? {}, declined: stamps(declined) ?? {} };
}

/** Of what the program reports; null when that says nothing. */
export function readPermState(report: unknown): PermState | null {
  if (typeof report !== 'object' || report === null) return null;
  const { platform, statuses, memory, watching } = report as Partial<Record<keyof PermState, unknown>>;
  const known = entriesOf(statuses).filter(([id, status]) => isPermId(id) && isPermStatus(status));
  return {
    platform: platform === 'mac' || platform === 'win' ? platform : 'other',
    statuses: Object.fromEntries(known),
    memory: readPermMemory(memory),
    watching: isPermId(watching) ? watching : null,
  };
}

function entriesOf(value: unknown): [string, unknown][] {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? Object.entries(value) : [];
}
