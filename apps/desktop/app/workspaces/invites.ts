// Invitations into a workspace, by email.
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { ask } from '../core/service/ask.ts';
import { classifyNetworkError, errText, statusOf } from '../core/service/network-error.ts';

/** Also between two addresses with a stroke, and between those of a link. */
const BETWEEN_ADDRESSES = /[\s\u200b\ufeff,;、，；]+|[|/](?=[^\s@|/]+@)|\]\(/;
const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
/** No address is longer, and a file without a separator would keep the test busy. */
export const ADDRESS_MAX = 254;

/** The pieces of a pasted list, whatever they are, without the quotes, brackets and full stops around them. */
export function piecesOf(raw: string): string[] {
  return raw.split(BETWEEN_ADDRESSES).map(withoutMarks).filter(Boolean);
}

/** One that is too long for an address stays: to look for marks in it would take a while. */
export function withoutMarks(piece: string): string {
  if (piece.length > 2 * ADDRESS_MAX) return piece;
  return piece.replace(LEADING, '').replace(/[\p{Pe}\p{Pi}\p{Pf}>"'`*.:!?…]+$/u, '');
}

const LEADING = /^(?:[\p{Ps}\p{Pi}\p{Pf}<"'`*•]|(?:mailto|e-?mail):)+/iu;

/** The addresses in a text that somebody typed or pasted, each once. */
export function parseInviteEmails(raw: string): string[] {
  return [...new Set(piecesOf(raw))].filter((piece) => piece.length <= ADDRESS_MAX && ADDRESS.test(piece));
}

export interface InvitesSent {
  /** So many went out. */
  ok: number;
  /** The addresses whose invitation did not. */
  failed: string[];
  /** Why the last of them couldn't be invited, in the service's words: they belong there already, for one. */
  reason?: string;
  /** The service has failed, or can't be reached: the addresses may be right. */
  isCutOff?: boolean;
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
    } catch (error) {
      sent.failed.push(email);
      if (statusOf(error) === 409) sent.reason = errText(error, '');
      if (classifyNetworkError(error).transient) sent.isCutOff = true;
    }
  }
  return sent;
}
