/*
 * Decodes each sample photo in a real browser beside its small version, and so checks that the
 * pieces cut out of the one shared file are whole pictures.
 */
import { expect, test } from 'vitest';
import { assets } from '../samples/assets.ts';
import { smallPhoto } from './small-photos.ts';

const sizeOf = async (address: string): Promise<[number, number]> => {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  return [picture.naturalWidth, picture.naturalHeight];
};

test('every photo has a small one of the same shape', async () => {
  const photos = Object.keys(assets).filter((name) => /^(?:everyday|m-trip|receipt|router)/.test(name));
  expect(photos.length).toBe(29);
  for (const name of photos) {
    const [width, height] = await sizeOf(assets[name]!);
    const small = await sizeOf((await smallPhoto(name))!);
    // The name stands in both arrays so that a failure tells which photo it was.
    expect([name, Math.max(...small), small[0] > small[1]]).toEqual([name, 320, width > height]);
  }
  expect(await smallPhoto('ph-film.mp4')).toBeUndefined();
});
