// What is said in a film, as a captions track.
import type { Cue } from './build-timeline.ts';

export function captionsTrack(cues: readonly Omit<Cue, 'sceneId'>[], fps: number): string {
  const blocks = cues.map(
    ({ text, startFrame, endFrame }, index) =>
      `${index + 1}\n${clock(startFrame / fps)} --> ${clock(endFrame / fps)}\n${escaped(text)}\n`,
  );
  return ['WEBVTT\n', ...blocks].join('\n');
}

function clock(seconds: number): string {
  const ms = Math.round(seconds * 1000);
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const rest = String(ms % 1000).padStart(3, '0');
  return `${two(ms / 3_600_000)}:${two((ms / 60_000) % 60)}:${two((ms / 1000) % 60)}.${rest}`;
}

/** An empty line would end the caption. */
function escaped(text: string): string {
  return text.replace(/\s+/g, ' ').replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
}
