import { readFile } from 'node:fs/promises';

/** A larger picture is shown by its kind alone. */
const PICTURE_BYTES = 2 * 2 ** 20;
const PICTURES = new Set(['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif']);

/** For a window to show beside a file's name. */
export async function smallPicture({
  path,
  type,
  sizeBytes,
}: {
  path: string;
  type: string;
  sizeBytes: number;
}): Promise<{ dataUrl: string } | null> {
  if (!PICTURES.has(type) || sizeBytes > PICTURE_BYTES) return null;
  const bytes = await readFile(path);
  return { dataUrl: `data:${type};base64,${bytes.toString('base64')}` };
}
