// What support needs to know of the person's browser. What can't be known stays out.
import type { TicketDiagnostics } from '#shared/service/support.ts';
import { getConsoleCapture } from '../../core/log/console-capture.ts';

/**
 * Each group of facts is spread in only if its condition holds, so without a navigator, a window,
 * a version or console text the keys are absent, not undefined.
 */
const CONSOLE_CHARS = 2000;

export function buildDiagnostics(appVersion?: string): TicketDiagnostics {
  const consoleTail = readConsole().slice(0, CONSOLE_CHARS);
  return {
    ...(typeof navigator !== 'undefined' && {
      userAgent: navigator.userAgent,
      locale: navigator.language,
      online: navigator.onLine,
    }),
    ...(typeof window !== 'undefined' && {
      url: window.location.href,
      viewport: `${window.innerWidth}x${window.innerHeight}`,
      dpr: window.devicePixelRatio,
    }),
    ...(appVersion && { appVersion }),
    ...(consoleTail && { consoleTail }),
  };
}

function readConsole(): string {
  try {
    // A throw here ends as an empty string, which leaves consoleTail out and lets the ticket go.
    return getConsoleCapture();
  } catch {
    return '';
  }
}
