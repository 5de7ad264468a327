// How a picture fills its frame: nothing that one would know it by may be cut off.
import { isScreenshot } from '#shared/files/screenshot-name.ts';

export interface FitHints {
  name?: string;
  kind?: string;
  screenshot?: boolean;
  /** The size of the frame. */
  box?: { w: number; h: number };
  /** The page reads from right to left. */
  rtl?: boolean;
}

export interface PictureFit {
  fit: 'contain' | 'scale-down' | 'cover';
  /** Across and down, as CSS has it. */
  pos: string;
}

const EXTREME_ASPECT = 3;
const MAX_BLOW_UP = 2;
const WIDE_PAGE = 1.15;
const TALL = 1.2;
const PAGE_EXT = /\.(?:pdf|docx?|odt|rtf|pages|xlsx?|ods|csv|numbers|pptx?|odp|key|txt|md|html?)$/i;
const PAGE_KIND = /^(?:pdf|doc|sheet|slides|text)$/;

/** 0 by 0 is a picture whose size nobody knows yet. */
export function fitFor(w: number, h: number, hints: FitHints = {}): PictureFit {
  const { name = '', kind = '', screenshot, box, rtl } = hints;
  const isKnown = w > 0 && h > 0;
  const middle = '50% 50%';
  if (isKnown && Math.max(w, h) / Math.min(w, h) > EXTREME_ASPECT) return { fit: 'contain', pos: middle };
  if (isKnown && box && Math.max(box.w / w, box.h / h) > MAX_BLOW_UP) return { fit: 'scale-down', pos: middle };
  const isRead = screenshot || isScreenshot(name) || PAGE_EXT.test(name) || PAGE_KIND.test(kind);
  // It is known by how it begins.
  if (isRead) return { fit: 'cover', pos: isKnown && w / h > WIDE_PAGE ? `${rtl ? 100 : 0}% 0%` : '50% 0%' };
  // People are in the upper part.
  return { fit: 'cover', pos: isKnown && h / w >= TALL ? '50% 30%' : middle };
}
