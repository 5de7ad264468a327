/*
 * Runs VideoSurface against a hidden page made of plain functions and looks at what it answers to
 * requests for files. Loading the surface's page makes the fake ask for a picture, a film and the
 * film's first picture, with addresses relative to the page's url. The content types of the
 * answers show which path each request took.
 */
import { expect, test } from 'vitest';
import { type KeyRules, keyFromRel, LOCAL_KEY_RULES, relFromKey } from '#shared/files/local-key.ts';
import { FIRST_PICTURE_PARAM } from '#shared/motion/video/page-routines.ts';
import type { HiddenPage, HiddenPageOptions } from '../../../platform/host.ts';
import { VideoSurface } from './surface.ts';

// Both sets of key rules must lead from the folder's key back to the same workspace path.
test.each<KeyRules>([LOCAL_KEY_RULES, { slug: 'harbour', shownDotNames: [] }])(
  'a page in the workspace $slug finds its pictures while it is filmed, and no film that would play',
  async (rules) => {
    const asked: (Response | null | undefined)[] = [];
    const openHiddenPage = async ({ answer }: HiddenPageOptions) =>
      ({
        setViewport: async () => {},
        // Stands in for the settling routine that load waits for, with nothing left to report.
        run: async () => ({ unloaded: 0, timedOut: false }),
        async load({ url }: { url: string }) {
          for (const file of ['quay.png', 'boat.mp4', `boat.mp4?${FIRST_PICTURE_PARAM}=`])
            asked.push(await answer?.(new URL(`media/${file}`, url).href, 'bytes=7-'));
        },
      }) as unknown as HiddenPage;
    const surface = new VideoSurface(
      {
        openHiddenPage,
        staticRoot: '',
        file: async (rel) => (rel === 'Fair/media/quay.png' ? new Uint8Array([1]) : null),
        // The range is echoed as the content type, so the last expected value proves that it was
        // handed on.
        filePart: async (_, range) => new Response('', { headers: { 'content-type': range } }),
        keyFromRel: (rel) => keyFromRel(rel, rules),
        relOfKey: (key) => relFromKey(key, rules),
        log() {},
      },
      () => 'Fair',
    );
    await surface.load('s1', '<img src="media/quay.png">', {
      viewport: { width: 1, height: 1 },
      reducedMotion: false,
    });
    // The plain film is answered with null, which reads as undefined here.
    expect(asked.map((file) => file?.headers.get('content-type'))).toEqual([
      'image/png',
      undefined,
      'bytes=7-',
    ]);
  },
);
