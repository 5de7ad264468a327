// The service knows pages and folders by ids as well as by paths. Here an id is the path in another dress.
import { keyFromRel, LocalPathError, relFromKey } from '#shared/files/local-key.ts';

export function localIdOf(rel: string): string {
  return `local-${Buffer.from(rel, 'utf8').toString('base64url')}`;
}

/** The relative path that an id stands for; null for an id of another kind. */
export function pageFromLocalId(id: string): string | null {
  const encoded = /^local-([\w-]+)$/.exec(id)?.[1];
  if (!encoded) return null;
  try {
    return relFromKey(keyFromRel(Buffer.from(encoded, 'base64url').toString('utf8')));
  } catch (error) {
    if (error instanceof LocalPathError) return null;
    throw error;
  }
}
