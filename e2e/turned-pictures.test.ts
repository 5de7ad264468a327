// A picture of another site, which keeps its points to itself, is turned and then lies beside the document.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';

/** Two points wide, three high. */
const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAIAAAADCAIAAAA2iEnWAAAAF0lEQVR4nGM4UaEBRAwnKlKACEgtACIAYzkJ2ffIcAcAAAAASUVORK5CYII=';

// The finished document has to show the turn twice: in the size written on the img element, and in
// the points of the file stored beside it.
test('a picture of another site is turned', async () => {
  // Whatever path is asked for, the same picture comes back. The answer has no header that lets
  // other origins read it, so a page may show the picture but not read its points from a canvas.
  const site = createServer((_, response) =>
    response.writeHead(200, { 'content-type': 'image/png' }).end(Buffer.from(PNG, 'base64')),
  );
  // Port 0 lets the system pick a free port, and the address can be read only once the server
  // listens.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  const program = await startProgram();
  try {
    const file = join(program.workspace, 'Notes.html');
    const src = `http://127.0.0.1:${(site.address() as AddressInfo).port}/Old%20quay.png`;
    writeFileSync(
      file,
      blankDocumentHtml('Notes').replace(
        /<h1.*\n.*<\/p>/,
        `<p>First</p><img src="${src}" alt="Quay" width="200" height="300"><p>Last</p>`,
      ),
    );
    const page = await program.open();
    // The program itself fetches nothing from this computer.
    await page.route('**/media/import-image-url', (route) =>
      route.fulfill({ json: { data: PNG, name: 'Old quay.png', mimeType: 'image/png' } }),
    );
    // The route above must be set before this, so that a request for the import finds it from the
    // start.
    await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
    const frame = await documentFrame(page);
    await frame.getByAltText('Quay').click();
    await page.keyboard.press('Alt+/');
    await page.keyboard.type('turn the', { delay: 20 });
    // The first letters may still be on their way from the page.
    const search = page.getByTestId('menu-search').getByRole('combobox');
    await expect.poll(() => search.inputValue()).toBe('turn the');
    await page.keyboard.press('Enter');
    // Width and height change places, 200 by 300 becoming 300 by 200, and the source now leads to
    // the media folder.
    await expect
      .poll(() => readFileSync(file, 'utf8'))
      .toMatch(/<img src="media\/\d+-Old-quay\.png" alt="Quay" width="300" height="200"/);
    // The digits in front of the name are not known beforehand, so the folder is listed.
    const [stored] = readdirSync(join(program.workspace, 'media'));
    const bytes = readFileSync(join(program.workspace, 'media', stored!));
    // A PNG holds its width at byte 16 and its height at byte 20, both big-endian. Two by three
    // has become three by two.
    expect([bytes.readUInt32BE(16), bytes.readUInt32BE(20)]).toEqual([3, 2]);
  } finally {
    await program.end();
    site.close();
  }
}, 120_000);
