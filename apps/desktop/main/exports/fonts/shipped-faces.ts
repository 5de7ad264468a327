// The program's own typefaces for files that leave it. Pages load each as one file for all weights, and office programs want
// a file for each weight.
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

/** Where each family's single weights come from, by how its files are named. */
const PACKAGES: Readonly<Record<string, string>> = {
  inter: '@fontsource/inter',
  'jetbrains-mono': '@fontsource/jetbrains-mono',
  caveat: '@fontsource/caveat',
};

const SHIPPED =
  /\/fonts\/([a-z-]+?)-((?:latin|cyrillic|greek|vietnamese)(?:-ext)?)-wght-(normal|italic)\.woff2(?:[?#]|$)/;

/** The regular and the bold file that stand for a font file which a page has loaded; null when it isn't one of ours. */
export async function staticFaces(address: string): Promise<Uint8Array[] | null> {
  const [, family = '', range, slant] = SHIPPED.exec(address) ?? [];
  if (!Object.hasOwn(PACKAGES, family)) return null;
  return await Promise.all(
    [400, 700].map((weight) => {
      const file = `${PACKAGES[family]}/files/${family}-${range}-${weight}-${slant}.woff2`;
      return readFile(fileURLToPath(import.meta.resolve(file)));
    }),
  );
}
