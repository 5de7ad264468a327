// Colours as documents write them: six hexadecimal digits.
import { contrastRatio } from '#shared/documents/doc-themes.ts';
import { DOCX_PAGE_BG } from './measures.ts';

/** Undefined for what can't be read or can hardly be seen. */
export function cssColorToHex(value: string | undefined): string | undefined {
  const color = value?.trim().toLowerCase() ?? '';
  const parts = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)\s*(?:[,/]\s*([\d.]+)\s*)?\)$/
    .exec(color)
    ?.slice(1);
  if (parts) {
    if (Number(parts[3] ?? 1) <= 0.02) return undefined;
    const channel = (part: string) =>
      Math.min(255, Math.round(Number(part)))
        .toString(16)
        .padStart(2, '0');
    return parts.slice(0, 3).map(channel).join('').toUpperCase();
  }
  const digits = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/.exec(color)?.[1];
  if (!digits) return undefined;
  const full = digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits;
  if (full.length === 8 && Number.parseInt(full.slice(6), 16) <= 5) return undefined;
  return full.slice(0, 6).toUpperCase();
}

/** Black and its neighbours: what text has that nobody has given a colour. */
export function isDefaultColor(color: string | undefined): boolean {
  const channels = /^([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color ?? '')?.slice(1);
  if (!channels) return true;
  const [dark, , bright] = channels.map((part) => Number.parseInt(part, 16)).sort((a, b) => a - b);
  return bright! < 64 && bright! - dark! <= 16;
}

const LEAST_CONTRAST = 2;

/** The colour, unless it can hardly be told from what is behind it. */
export function legibleTextColor(color: string | undefined, behind = DOCX_PAGE_BG): string | undefined {
  return color && contrastRatio(color, behind) >= LEAST_CONTRAST ? color : undefined;
}

/** Black or white, whichever can be read there. */
export function plainTextColor(behind = DOCX_PAGE_BG): string {
  return contrastRatio('111111', behind) >= contrastRatio('FFFFFF', behind) ? '111111' : 'FFFFFF';
}
