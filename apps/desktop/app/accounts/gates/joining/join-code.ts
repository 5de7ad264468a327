// The code in what somebody pastes to join a workspace: a link they were sent, or the code alone.
import { decoded } from '#shared/text/decoded.ts';
import { gateToken } from '../gate-token.ts';

/** Null for a text that can only be a workspace's name. */
export function codeFromInput(text: string): string | null {
  const typed = text.trim();
  const link = /\/join(?:-link)?\/([^?#\s]+)/i.exec(typed)?.[1];
  if (link) {
    return gateToken(decoded(link.split('/').filter(Boolean).at(-1) ?? '')) || null;
  }
  return /^[\w-]{4,64}$/.test(typed) ? typed : null;
}
