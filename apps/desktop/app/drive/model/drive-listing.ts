// The service's paged listing of a workspace.

import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { DriveListingRow } from './drive-item.ts';
import { type InternedList, rehydrateInterned } from './interned-list.ts';

interface DriveListingQuery {
  workspaceId: string;
  /** "children" lists the entries of `path`. */
  scope: string;
  path: string;
  sort: string;
  dir: string;
  offset: number;
  limit: number;
  type?: string;
  owner?: string;
  status?: string;
  q?: string;
  /**
   * A list with at least one path makes `fetchDriveListing` send a POST with these in its body; an
   * absent or empty list leaves it a GET.
   */
  writingPaths?: string[];
  fresh?: boolean;
}

export interface DriveListing extends InternedList<DriveListingRow> {
  items: DriveListingRow[];
  [field: string]: unknown;
}

/** The request's path with its query, parameters in this order. */
export function driveListingUrl(query: DriveListingQuery): string {
  // Every value becomes text here: `offset: 0` is sent as `offset=0`, `fresh` as `1`, and several
  // writing paths as one `paths` value with newlines between them.
  const search = new URLSearchParams(
    Object.entries({
      ...order(query),
      ...(query.writingPaths?.length ? { paths: query.writingPaths.join('\n') } : {}),
      ...(query.fresh ? { fresh: '1' } : {}),
    }).map(([name, value]) => [name, String(value)]),
  );
  return `/api/v1${routeOf(query)}?${search}`;
}

/** The JSON body of the form that names paths which are being written. */
export function driveListingBody(query: DriveListingQuery): Record<string, unknown> {
  return {
    ...order(query),
    ...(query.writingPaths?.length ? { paths: query.writingPaths } : {}),
    ...(query.fresh ? { fresh: true } : {}),
  };
}

/** Null when nothing has changed since the caller's last listing. */
export async function fetchDriveListing(
  query: DriveListingQuery,
  signal?: AbortSignal,
): Promise<DriveListing | null> {
  // Both forms send cookies along, and aborting `signal` makes the fetch reject, so an abort
  // reaches the caller as an error and not as null.
  const shared = { credentials: 'include', signal } as const;
  const response = query.writingPaths?.length
    ? await fetch(apiBase() + routeOf(query), {
        ...shared,
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
        body: JSON.stringify(driveListingBody(query)),
      })
    : await fetch(apiBase() + driveListingUrl(query).slice('/api/v1'.length), {
        ...shared,
        headers: credentialHeaders(),
      });
  // This has to come before the check of `ok`, which is false for 304 as well and would turn an
  // unchanged listing into an error.
  if (response.status === 304) return null;
  if (!response.ok) throw new Error(`drive listing ${response.status}`);
  const answer = (await response.json()) as DriveListing;
  // The rows get their interned values back before anyone sees them; `items` that is no array
  // becomes an empty list. The answer's other fields are passed on as they came.
  return { ...answer, items: rehydrateInterned<DriveListingRow>(answer.items, answer.dict ?? null) };
}

function routeOf(query: DriveListingQuery): string {
  return `/workspaces/${query.workspaceId}/folders/drive`;
}

function order(query: DriveListingQuery): Record<string, unknown> {
  const { scope, path, sort, dir, offset, limit, type, owner, status, q } = query;
  // Filters that are undefined or empty are left out: `type: 'file', q: ''` adds just `type`,
  // after `limit`. The six fields before them are not filtered.
  const given = Object.entries({ type, owner, status, q }).filter(
    ([, value]) => value !== undefined && value !== '',
  );
  return { scope, path, sort, dir, offset, limit, ...Object.fromEntries(given) };
}
