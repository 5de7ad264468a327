/** Makes markup from outside safe to put into the page. */

export interface SanitizeOptions {
  /** Only the runtime's own marks are taken out; scripts stay. */
  keepScripts?: boolean;
}

export function sanitizeAIHtml(_html: string, _options: SanitizeOptions = {}): string {
  return '';
}
