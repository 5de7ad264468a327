// Invitations into a workspace, by email.
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { ask } from '../core/service/ask.ts';

const BETWEEN_ADDRESSES = /[\s,;]+/;
const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
/** No address is longer, and a file without a separator would keep the test busy. */
export const ADDRESS_MAX = 254;

/** The pieces of a pasted list, whatever they are. */
export function piecesOf(raw: string): string[] {
  return raw.split(BETWEEN_ADDRESSES).filter(Boolean);
}

/** The addresses in a text that somebody typed or pasted, each once. */
export function parseInviteEmails(raw: string): string[] {
  return [...new Set(piecesOf(raw))].filter((piece) => piece.length <= ADDRESS_MAX && ADDRESS.test(piece));
}

export interface InvitesSent {
  /** So many went out. */
  ok: number;
  /** The addresses whose invitation did not. */
  failed: string[];
}

/** One after the other. Never fails. */
export async function sendWorkspaceInvites(
  workspaceId: string,
  emails: readonly string[],
  role: WorkspaceRole,
): Promise<InvitesSent> {
  const sent: InvitesSent = { ok: 0, failed: [] };
  for (const email of emails) {
    try {
      await ask('POST /workspaces/:workspace/invites', { workspace: workspaceId }, { body: { email, role } });
      sent.ok++;
    } catch {
      sent.failed.push(email);
    }
  }
  return sent;
}
