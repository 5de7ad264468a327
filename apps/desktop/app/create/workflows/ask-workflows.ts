// Requests about workflows, and the list of a person's runs, which is asked for without opening one.
import type { WorkflowRun, WorkflowStatus } from '#shared/service/workflows.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const LONGEST_MS = 30_000;

export interface RecentRuns {
  status?: readonly WorkflowStatus[];
  limit?: number;
}

/** The newest first. */
export async function listRecentRuns({ status, limit }: RecentRuns = {}): Promise<WorkflowRun[]> {
  const query = new URLSearchParams();
  if (status) query.set('status', status.join(','));
  if (limit !== undefined) query.set('limit', String(limit));
  const response = await askWorkflows('GET', `/runs${query.size ? `?${query}` : ''}`);
  if (!response.ok) throw new Error(await response.text());
  return response.json();
}

export function askWorkflows(method: 'GET' | 'POST', route: string, body?: unknown): Promise<Response> {
  return fetch(`${apiBase()}/workflows${route}`, {
    method,
    credentials: 'include',
    signal: AbortSignal.timeout(LONGEST_MS),
    headers: { ...(body !== undefined && { 'Content-Type': 'application/json' }), ...credentialHeaders() },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
}
