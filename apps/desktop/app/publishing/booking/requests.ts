// What the booking screens ask of the service, for the workspace's own booking or for one dataset.
import type {
  BookingDataset,
  BookingPatch,
  BookingProfile,
  BookingService,
  BookingState,
  BookingTools,
} from '#shared/service/booking.ts';
import { ApiError, apiFetch } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface BookingPlace {
  workspaceId: string;
  /** Null for the workspace's own booking. */
  datasetId: string | null;
}

/** What the dashboard shows; parts that the service doesn't tell stay away. */
export interface BookingFacts extends BookingState {
  shareUrl?: string | null;
  bookings?: unknown[];
}

/** Null when it isn't set up yet. */
export async function readBooking(place: BookingPlace): Promise<BookingFacts | null> {
  try {
    return await apiFetch<BookingFacts>('GET', `${routeOf(place)}/${place.datasetId ? 'state' : 'profile'}`);
  } catch (error) {
    if (isRefused(error) && error.status === 404) return null;
    throw error;
  }
}

/** Rejects when a request doesn't get through: then nothing of it is to be used. */
export async function reloadBooking(place: BookingPlace): Promise<BookingFacts> {
  if (place.datasetId) return (await unlessRefused(readBooking(place), null)) ?? {};
  const read = <T>(what: string, without: T) =>
    unlessRefused(apiFetch<T>('GET', `${routeOf(place)}/${what}`), without);
  const [own, services, bookings, state] = await Promise.all([
    read<{ profile?: BookingProfile; shareUrl?: string }>('profile', {}),
    read<BookingService[]>('services', []),
    read<unknown[]>('bookings', []),
    read<BookingState>('onboarding/state', {}),
  ]);
  return { ...own, services, bookings, ...given(state) };
}

/** Answers the booking as it is afterwards. */
export function callTool<Name extends keyof BookingTools>(
  place: BookingPlace,
  name: Name,
  told: BookingTools[Name],
): Promise<BookingState> {
  return apiFetch('POST', `${routeOf(place)}/tools`, { name, arguments: told });
}

export function patchProfile(place: BookingPlace, patch: BookingPatch): Promise<BookingState> {
  return apiFetch('PATCH', `${routeOf(place)}/profile`, patch);
}

export async function listDatasets(workspaceId: string): Promise<BookingDataset[]> {
  const { datasets } = await apiFetch<{ datasets?: BookingDataset[] }>('GET', datasetsOf(workspaceId));
  return Array.isArray(datasets) ? datasets : [];
}

export async function makeDataset(
  workspaceId: string,
  wish: { name: string; folderId?: string; createdFromFilePath?: string; createdFromPageId: string | null },
): Promise<BookingDataset> {
  const made = await apiFetch<{ dataset: BookingDataset }>('POST', datasetsOf(workspaceId), wish);
  return made.dataset;
}

export function renameDataset(workspaceId: string, datasetId: string, name: string): Promise<unknown> {
  return apiFetch('PATCH', `${datasetsOf(workspaceId)}/${encodeURIComponent(datasetId)}`, { name });
}

/** What to tell the person: the service's words, else the text for its status, else why nothing came back. */
export function failureWords(error: unknown, t: Translate, statusKey: string, generalKey: string): string {
  if (!isRefused(error)) return errText(error, t(generalKey));
  const { message } = Object(error.data) as { message?: unknown };
  return typeof message === 'string' && message ? message : t(statusKey, { status: error.status });
}

/** The service has answered, and said no. */
export function isRefused(error: unknown): error is ApiError {
  return error instanceof ApiError && !error.code;
}

function routeOf({ workspaceId, datasetId }: BookingPlace): string {
  if (datasetId) return `${datasetsOf(workspaceId)}/${encodeURIComponent(datasetId)}`;
  return `/workspaces/${encodeURIComponent(workspaceId)}/booking`;
}

function datasetsOf(workspaceId: string): string {
  return `/workspaces/${encodeURIComponent(workspaceId)}/booking-datasets`;
}

async function unlessRefused<T>(answer: Promise<T>, without: T): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (isRefused(error)) return without;
    throw error;
  }
}

/** Without the parts that are missing, which would hide others. */
function given(state: BookingState): BookingState {
  return Object.fromEntries(Object.entries(state).filter(([, value]) => value));
}
