// Draws what somebody has asked for: the model describes the picture, the picture engine draws it.
import { randomInt } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { cpus } from 'node:os';
import { DEVICE_IMAGE_PATHS } from '#shared/device-ai/device-request.ts';
import { LineProgramError } from '../line-program.ts';
import type { DeviceRouteContext } from '../registry.ts';
import { streamedRoute } from '../routes/streamed-route.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import { type DEVICE_PICTURE_PLACES, DeviceCreate, type PicturePrompt } from '../tasks/create.ts';
import type { ImageEngine } from './image-engine.ts';

type Place = (typeof DEVICE_PICTURE_PLACES)[number];

const SIZES: Record<Place, [width: number, height: number]> = {
  picture: [1024, 768],
  banner: [1280, 512],
  square: [1024, 1024],
  tall: [768, 1024],
  background: [1280, 720],
};
const MOST_SEED = 2 ** 31;
/** Of a side, where a whole picture takes too long. */
const SMALLER = 0.75;
/** Engines that this computer is slow with. */
const slow = new WeakSet<ImageEngine>();

let engine: (() => ImageEngine | null) | undefined;

/** What draws here. Without one, every request for a picture is told so. */
export function drawWith(current: () => ImageEngine | null): void {
  engine = current;
}

export function pictureRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const create = new DeviceCreate(tools);
  return {
    [DEVICE_IMAGE_PATHS.draw]: streamedRoute((body, send, asked) => drawPicture(create, body, send, asked), {
      log: tools.log,
      line: '[ai-device] picture failed',
      event: { done: true, error: 'failed' },
    }),
  };
}

async function drawPicture(
  create: Pick<DeviceCreate, 'picturePrompt'>,
  body: Record<string, unknown>,
  send: (event: object) => void,
  asked: DeviceRouteContext,
): Promise<void> {
  const end = (error: string) => send({ done: true, error });
  const drawer = engine?.();
  if (!drawer) return end('unavailable');
  const described = await descriptionOf(create, body, asked);
  if (!described) return end(asked.signal.aborted ? 'cancelled' : 'busy');
  if (described.refused) return end('refused');
  const [width, height] = sizeFor(body.place as Place, slow.has(drawer) || isSlowProcessor());
  const noteStep = stepClock(drawer);
  const seed = Number.isSafeInteger(body.seed) ? (body.seed as number) : randomInt(MOST_SEED);
  try {
    const drawn = await drawer.draw(
      { prompt: described.prompt, width, height, seed },
      {
        signal: asked.signal,
        onProgress: (step, steps) => {
          send({ phase: 'drawing', step, steps });
          noteStep();
        },
      },
    );
    const png = (await readFile(drawn.path)).toString('base64');
    await rm(drawn.path, { force: true });
    send({ done: true, png, seed, width: drawn.width, height: drawn.height, alt: described.alt });
  } catch (error) {
    if (!(error instanceof LineProgramError)) throw error;
    end(error.code === 'cancelled' ? error.code : error.code === 'missing_models' ? 'unavailable' : 'failed');
  }
}

function sizeFor(place: Place, isSlow: boolean): [width: number, height: number] {
  const [width, height] = SIZES[place] ?? SIZES.picture;
  const smaller = (side: number) => Math.round((side * SMALLER) / 16) * 16;
  return isSlow ? [smaller(width), smaller(height)] : [width, height];
}

/** Called after each step. The first one counts for nothing: the model is loaded before it. */
function stepClock(drawer: ImageEngine): () => void {
  let last: number | undefined;
  return () => {
    const now = performance.now();
    if (last !== undefined && now - last > drawer.slowStepMs) slow.add(drawer);
    last = now;
  };
}

/** The first of Apple's own, without "Pro", "Max" or "Ultra". */
function isSlowProcessor(): boolean {
  return /^Apple M1$/.test(cpus()[0]?.model.trim() ?? '');
}

/** A picture that is drawn again keeps its description. */
async function descriptionOf(
  create: Pick<DeviceCreate, 'picturePrompt'>,
  body: Record<string, unknown>,
  asked: DeviceRouteContext,
): Promise<PicturePrompt | null> {
  const { description, request } = body;
  if (typeof description === 'string' && description.trim())
    return { prompt: description.slice(0, 1200), alt: String(request ?? '').slice(0, 200), refused: false };
  return create.picturePrompt(body, asked);
}
