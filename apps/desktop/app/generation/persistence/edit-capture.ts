// Tells the service of an AI edit that has landed in a page, with what was asked for.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { isBrowser } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { fieldsOf, QUIETLY } from './generation-marker.ts';

export interface CapturedEdit {
  instruction?: string;
  materialIds?: string[];
  locale?: string;
}

/** By then the page has saved itself, and the service can read what came of the edit. */
export const CAPTURE_AFTER_MS = 2500;

const log = createLogger('generation');

export async function captureAiElementEdit(
  filePath: string,
  callId: string,
  edit: CapturedEdit = {},
): Promise<void> {
  if (!filePath || (!isBrowser() && !getAuthToken())) return;
  const told = Object.entries(edit).filter(([, value]) => value?.length);
  const body = { filePath, callId, ...Object.fromEntries(told) };
  await fieldsOf(ask('POST /ai/element-edit/capture', {}, { body, ...QUIETLY }));
  if (log.isEnabled('debug')) log.debug('[flywheel-edit-capture] posted', callId);
}

/** For an edit that has just landed. Only pages are captured. */
export function captureSoon(filePath: string, callId: string, edit: CapturedEdit): void {
  if (isHtmlName(filePath))
    setTimeout(() => void captureAiElementEdit(filePath, callId, edit), CAPTURE_AFTER_MS);
}
