// What an explainer says, as a file of subtitles.
import type { SpokenPhrase } from '#shared/motion/explainer/spoken-phrases.ts';
import { captionsTrack } from '../../desktop/main/video/run/captions.ts';

export type SubtitleFormat = 'srt' | 'vtt';

export function subtitles(phrases: readonly SpokenPhrase[], format: SubtitleFormat): string {
  // At 1000 frames a second one frame is a millisecond: 0.7 seconds become frame 700.
  const thousandths = phrases.map(({ text, start, end }) => ({
    text,
    startFrame: Math.round(start * 1000),
    endFrame: Math.round(end * 1000),
  }));
  const track = captionsTrack(thousandths, 1000);
  if (format === 'vtt') return track;
  // SRT has no header and wants commas before the thousandths. The ampersand is turned back last:
  // otherwise a spoken "&lt;" would end up as "<".
  return track
    .replace(/^WEBVTT\n+/, '')
    .replace(/^(\d\d:\d\d:\d\d)\.(\d{3} --> \d\d:\d\d:\d\d)\.(\d{3})$/gm, '$1,$2,$3')
    .replace(/&lt;/g, '<')
    .replace(/&gt;/g, '>')
    .replace(/&amp;/g, '&');
}
