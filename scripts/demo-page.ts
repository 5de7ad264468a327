// The start page of the teammate's demo: the app's own, which fetches what the demo shows at once in place of the drive. Nobody
// else's page grows by it.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { askForTextsOf } from './texts-ahead.ts';

/** What stands in the first thread comes with the start, not after it. */
const FIRST = ['demo-start', 'demo-screen', 'sample-library'];
/** Whoever gets a link to the demo sees it. */
const SHARED_PICTURE = 'og-tiravel.jpg';
/** What the app's page asks for before its code is there. */
const AHEAD = /<script>\(function.*?<\/script>\s*/gs;

export function demoPage(): Plugin {
  return {
    name: 'demo-page',
    writeBundle({ dir }, bundle) {
      const files = new Set<string>();
      const need = (fileName: string): void => {
        const file = bundle[fileName];
        if (file?.type !== 'chunk' || files.has(fileName)) return;
        files.add(fileName);
        for (const sheet of file.viteMetadata?.importedCss ?? []) files.add(sheet);
        file.imports.forEach(need);
      };
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && FIRST.includes(file.name)) need(file.fileName);
      }
      const links = [...files].map((file) =>
        file.endsWith('.css')
          ? `<link rel="preload" as="style" crossorigin href="/${file}">`
          : `<link rel="modulepreload" crossorigin href="/${file}">`,
      );
      const picture = Object.values(bundle).find(
        (file) => file.type === 'asset' && file.names.includes(SHARED_PICTURE),
      );
      links.push(askForTextsOf(bundle).trim());
      if (picture) links.push(`<meta property="og:image" content="/${picture.fileName}">`);
      const page = readFileSync(join(dir!, 'index.html'), 'utf8').replace(AHEAD, '');
      writeFileSync(join(dir!, 'demo.html'), page.replace(/(?=<\/head>)/, `  ${links.join('\n    ')}\n  `));
    },
  };
}
