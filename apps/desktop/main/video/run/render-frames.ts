// Plays a film in the hidden page and hands each picture to the encoder. A picture is taken only while something moves:
// between two movements the last one stands, and the page's time with it.
import type { VideoTimeline } from '#shared/motion/video/timeline.ts';
import type { VideoSurface } from '../render/surface.ts';
import type { Cue } from './build-timeline.ts';
import type { FilmEncoder } from './encode.ts';

export interface Filming {
  surface: Pick<VideoSurface, 'evaluate' | 'advance' | 'frame'>;
  encoder: Pick<FilmEncoder, 'show'>;
  /** Loads what a scene shows, when it isn't there. */
  prepare(sceneId: string): Promise<void>;
  /** Shown in the picture; empty where they are heard. */
  captions: readonly Cue[];
  signal: AbortSignal;
  tell(frames: number, total: number): void;
}

export async function renderFrames(
  { profile: { fps }, scenes, totalFrames }: VideoTimeline,
  { surface, encoder, prepare, captions, signal, tell }: Filming,
): Promise<void> {
  // The encoder works on one picture while the next one is taken.
  let encoding: Promise<void> = Promise.resolve();
  const show = async (picture: Uint8Array | null, frames: number) => {
    await encoding;
    encoding = encoder.show(picture, frames);
    encoding.catch(() => {});
  };
  for (const { id, startFrame, endFrame, events } of scenes) {
    signal.throwIfAborted();
    await prepare(id);
    const own = captions.filter(({ sceneId }) => sceneId === id);
    const moments = new Set([
      ...events.map(({ frame }) => frame),
      ...own.flatMap((cue) => [cue.startFrame, cue.endFrame]),
    ]);
    const order = [...moments].filter((frame) => frame < endFrame).sort((one, other) => one - other);
    for (const [index, moment] of order.entries()) {
      for (const { frame, command } of events) {
        if (frame === moment) await surface.evaluate('direct', command);
      }
      const said = own.find((cue) => moment >= cue.startFrame && moment < cue.endFrame);
      if (own.length) await surface.evaluate('caption', said?.text ?? '');
      const next = order[index + 1] ?? endFrame;
      let frame = moment;
      for (let isMoving = true; isMoving && frame < next; frame++) {
        signal.throwIfAborted();
        isMoving = await surface.advance(1000 / fps);
        await show(await surface.frame(), 1);
        tell(frame + 1, totalFrames);
      }
      if (frame < next) await show(null, next - frame);
      tell(next, totalFrames);
    }
    if (order[0] !== startFrame) throw new Error(`scene ${id} begins with nothing`);
  }
  await encoding;
}
