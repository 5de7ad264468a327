/*
 * Checks that slow steps in one picture make the following ones smaller. A false engine with timed
 * steps draws four pictures in turn through the real route and notes the sizes it was asked for.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { DEVICE_IMAGE_PATHS } from '#shared/device-ai/device-request.ts';
import type { DeviceRouteContext } from '../registry.ts';
import { testModel } from '../tasks/test-model.ts';
import type { ImageEngine } from './image-engine.ts';
import { drawWith, pictureRoutes } from './picture-task.ts';

test('where steps take too long, the next pictures are smaller', async () => {
  const sizes: string[] = [];
  const path = join(mkdtempSync(join(tmpdir(), 'lx-drawn-')), 'a.png');
  const engine: Pick<ImageEngine, 'draw' | 'slowStepMs'> = {
    slowStepMs: 20,
    async draw({ width, height }, { onProgress } = {}) {
      sizes.push(`${width}x${height}`);
      writeFileSync(path, 'png');
      // The first step includes loading.
      for (const [at, ms] of [60, 1, sizes.length === 2 ? 60 : 1].entries()) {
        // Steps count as slow above 20 ms. The 60 ms before the first step are ignored; the 60
        // before the third step of picture two mark the engine.
        await sleep(ms);
        onProgress?.(at + 1, 3);
      }
      return { path, width, height, ms: {}, footprint: 0, peak: 0 };
    },
  };
  // The same object each time, because slowness is remembered per engine object.
  drawWith(() => engine as ImageEngine);
  const draw = pictureRoutes(testModel([]).tools)[DEVICE_IMAGE_PATHS.draw]!;
  for (const place of ['square', 'square', 'square', 'background']) {
    await new Promise<void>((ended) => {
      // A null chunk ends the stream; waiting for it keeps the pictures in order.
      const chunk = (text: string | null) => text === null && ended();
      const context = { owner: 1, signal: new AbortController().signal, chunk };
      void draw({ description: 'A boat', place }, context as unknown as DeviceRouteContext);
    });
  }
  // The second picture keeps its size, as it is slow only while being drawn. Then 1024 becomes
  // 768, and 720 becomes 540, rounded to 544 as a multiple of 16.
  expect(sizes).toEqual(['1024x1024', '1024x1024', '768x768', '960x544']);
});
