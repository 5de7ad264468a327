// The program's own typefaces for files that leave it. Pages load each as one file for all weights, and office programs want
// a file for each weight.
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { TYPEFACES } from '#shared/page/typefaces.ts';
import { withFamilyName } from './name-table.ts';
import { toSfnt } from './woff.ts';

const FAMILIES = new Map(Object.entries(TYPEFACES).map(([family, name]) => [name, family]));

const SHIPPED =
  /\/fonts\/([a-z\d-]+?)-((?:latin|cyrillic|greek|vietnamese)(?:-ext)?)-wght-(normal|italic)\.woff2(?:[?#]|$)/;

/** The regular and the bold file that stand for a font file which a page has loaded; null when it isn't one of ours. */
export async function staticFaces(address: string): Promise<Uint8Array[] | null> {
  const [, name = '', range, slant] = SHIPPED.exec(address) ?? [];
  const family = FAMILIES.get(name);
  if (!family) return null;
  return await Promise.all(
    [400, 700].map(async (weight) => {
      const file = `@fontsource/${name}/files/${name}-${range}-${weight}-${slant}.woff2`;
      const font = await toSfnt(await readFile(fileURLToPath(import.meta.resolve(file))));
      return withFamilyName(font!, family);
    }),
  );
}
