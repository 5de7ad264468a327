// The materials of a workspace: files and links that a request can be grounded on.
import { apiFetch } from '../core/service/api-client.ts';

export interface GroundingMaterial {
  id: string;
  /** The name that it was uploaded under. */
  originalFileName?: string;
}

/** Rejects when the service doesn't answer them. */
export async function listMaterials(wsSlug: string): Promise<GroundingMaterial[]> {
  const route = `/materials?wsSlug=${encodeURIComponent(wsSlug)}`;
  const answer = await apiFetch('GET', route, undefined, { credentials: 'include' });
  return Array.isArray(answer) ? answer : [];
}
