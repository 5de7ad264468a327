// A sound that a page neither plays itself nor gives controls can't be heard: it gets the browser's controls.
import { tagEnd } from './real-tags.ts';

/** A page whose own script plays its sounds. */
export const PAGE_PLAYS_RE = /\.play\s*\(|\bnew\s+Audio\s*\(/;
export const AUDIO_OPEN_RE = /<audio(?=[\s/>])/gi;

const HAS_CONTROL = /\s(?:controls|autoplay)(?=[\s=/>])/i;
const RECORDER = /\sdata-lx-audio\s*=\s*(?:"\s*record\s*"|'\s*record\s*'|record(?=[\s/>]))/i;
const SOURCE = /\ssrc\s*=\s*(?:"[^"]+"|'[^']+'|[^\s"'>]+)/i;

/** `added` counts the sounds that got controls. */
export function ensureAudioPlayable(html: string): { html: string; added: number } {
  const openings = [...html.matchAll(AUDIO_OPEN_RE)];
  if (!openings.length || PAGE_PLAYS_RE.test(html)) return { html, added: 0 };
  const pieces: string[] = [];
  let copied = 0;
  for (const { index } of openings) {
    if (index < copied) continue;
    const end = tagEnd(html, index);
    const tag = html.slice(index, end);
    const close = needsControls(tag) ? attributesEnd(tag) : -1;
    if (close >= 0) pieces.push(html.slice(copied, index), tag.slice(0, close), ' controls', tag.slice(close));
    else pieces.push(html.slice(copied, end));
    copied = end;
  }
  const added = pieces.filter((piece) => piece === ' controls').length;
  return { html: added ? pieces.join('') + html.slice(copied) : html, added };
}

function needsControls(tag: string): boolean {
  const names = tag.replace(/"[^"]*"|'[^']*'/g, '""');
  return !HAS_CONTROL.test(names) && !RECORDER.test(tag) && SOURCE.test(tag);
}

/** Where a tag's attributes end, or -1 for a tag that never closes. A "/" closes it only where no value can hold it. */
function attributesEnd(tag: string): number {
  if (!tag.endsWith('>')) return -1;
  const end = beforeBlanks(tag, tag.length - 1);
  return tag[end - 1] === '/' && /["'\s]/.test(tag[end - 2]!) ? beforeBlanks(tag, end - 1) : end;
}

function beforeBlanks(text: string, end: number): number {
  while (/\s/.test(text[end - 1]!)) end--;
  return end;
}
