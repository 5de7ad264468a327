// Finds the folder in which a page's pictures, films and sounds belong.
import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';

const MEDIA = new Set(
  '.jpg .jpeg .png .gif .svg .webp .ico .bmp .mp4 .webm .ogg .mov .avi .mp3 .wav'.split(' '),
);

/** The folder near the page that holds the most media; without any, a folder "media" that need not exist yet. */
export async function detectMediaFolder(pagePath: string): Promise<{ mediaFolder: string; fileCount: number }> {
  const pageFolder = dirname(pagePath);
  const above = dirname(pageFolder);
  let best = { mediaFolder: '', fileCount: 0 };
  for (const parent of [pageFolder, above])
    for (const entry of await entriesOf(parent)) {
      if (!entry.isDirectory()) continue;
      const mediaFolder = join(parent, entry.name);
      const names = await entriesOf(mediaFolder);
      const fileCount = names.filter(({ name }) => MEDIA.has(extname(name).toLowerCase())).length;
      if (fileCount > best.fileCount) best = { mediaFolder, fileCount };
    }
  if (best.fileCount) return best;
  const isPages = basename(pageFolder).toLowerCase() === 'pages';
  return { mediaFolder: join(isPages ? above : pageFolder, 'media'), fileCount: 0 };
}

async function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => []);
}
