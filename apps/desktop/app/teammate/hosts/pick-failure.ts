// Why a folder of this computer wasn't picked.
import { errCode } from '#shared/crypto/err-code.ts';

/** The key of the text. The program asks in a window of its own, which a tab of somebody's browser can't open. */
export function pickFailure(error: unknown, otherwise: string): string {
  return errCode(error) === 'NO_WINDOW' ? 'teammate.folders.noWindow' : otherwise;
}
