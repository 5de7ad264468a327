// What the booking screens ask of the service, for the workspace's own booking or for one dataset.
import type { BookingDataset, BookingPatch, BookingState, BookingTools } from '#shared/service/booking.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { classifyNetworkError, errText } from '../../core/service/network-error.ts';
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
export async function readBooking({ workspaceId, datasetId }: BookingPlace): Promise<BookingFacts | null> {
  const here = { workspace: workspaceId };
  try {
    return datasetId
      ? await ask('GET /workspaces/:workspace/booking-datasets/:dataset/state', { ...here, dataset: datasetId })
      : await ask('GET /workspaces/:workspace/booking/profile', here);
  } catch (error) {
    if (isRefused(error) && error.status === 404) return null;
    throw error;
  }
}

/** Rejects when a request doesn't get through: then nothing of it is to be used. */
export async function reloadBooking(place: BookingPlace): Promise<BookingFacts> {
  if (place.datasetId) return (await unlessRefused(readBooking(place), null)) ?? {};
  const here = { workspace: place.workspaceId };
  const [own, services, bookings, state] = await Promise.all([
    unlessRefused(ask('GET /workspaces/:workspace/booking/profile', here), {}),
    unlessRefused(ask('GET /workspaces/:workspace/booking/services', here), []),
    unlessRefused(ask('GET /workspaces/:workspace/booking/bookings', here), []),
    unlessRefused(ask('GET /workspaces/:workspace/booking/onboarding/state', here), {}),
  ]);
  return { ...own, services, bookings, ...given(state) };
}

/** Answers the booking as it is afterwards. */
export function callTool<Name extends keyof BookingTools>(
  { workspaceId, datasetId }: BookingPlace,
  name: Name,
  told: BookingTools[Name],
): Promise<BookingState> {
  const here = { workspace: workspaceId };
  const call = { body: { name, arguments: told } };
  if (!datasetId) return ask('POST /workspaces/:workspace/booking/tools', here, call);
  const dataset = { ...here, dataset: datasetId };
  return ask('POST /workspaces/:workspace/booking-datasets/:dataset/tools', dataset, call);
}

export function patchProfile(
  { workspaceId, datasetId }: BookingPlace,
  patch: BookingPatch,
): Promise<BookingState> {
  const here = { workspace: workspaceId };
  if (!datasetId) return ask('PATCH /workspaces/:workspace/booking/profile', here, { body: patch });
  const dataset = { ...here, dataset: datasetId };
  return ask('PATCH /workspaces/:workspace/booking-datasets/:dataset/profile', dataset, { body: patch });
}

export async function listDatasets(workspaceId: string): Promise<BookingDataset[]> {
  const here = { workspace: workspaceId };
  const { datasets } = await ask('GET /workspaces/:workspace/booking-datasets', here);
  return Array.isArray(datasets) ? datasets : [];
}

export async function makeDataset(
  workspaceId: string,
  wish: { name: string; folderId?: string; createdFromFilePath?: string; createdFromPageId: string | null },
): Promise<BookingDataset> {
  const here = { workspace: workspaceId };
  return (await ask('POST /workspaces/:workspace/booking-datasets', here, { body: wish })).dataset;
}

export function renameDataset(workspaceId: string, datasetId: string, name: string): Promise<unknown> {
  const here = { workspace: workspaceId, dataset: datasetId };
  return ask('PATCH /workspaces/:workspace/booking-datasets/:dataset', here, { body: { name } });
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

/** A service that fails has refused nothing: what a change is made from must not look empty then. */
async function unlessRefused<T>(answer: Promise<T>, without: T): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (isRefused(error) && !classifyNetworkError(error).transient) return without;
    throw error;
  }
}

/** Without the parts that are missing, which would hide others. */
function given(state: BookingState): BookingState {
  return Object.fromEntries(Object.entries(state).filter(([, value]) => value));
}
