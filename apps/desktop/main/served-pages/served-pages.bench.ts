// What it costs to make a page ready for its frame and to send it, against sending the file as it is.

import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Measure } from '#shared/measure.ts';
import { sendBody, uncopied } from '../../platform/serving/send-body.ts';
import { servedLocalPieces } from './served-html.ts';

export const measures: Measure[] = [
  {
    name: 'serving a document of 2 MB for editing, against sending the file as it is',
    async run() {
      const folder = await mkdtemp(join(tmpdir(), 'lx-bench-'));
      const path = join(folder, 'long.html');
      await writeFile(path, longDocument());
      const server = createServer(async (request, response) => {
        // Both addresses read the file anew, so the times differ only by what servedLocalPieces
        // and sendBody add.
        const stored = await readFile(path);
        response.setHeader('Content-Type', 'text/html; charset=utf-8');
        if (request.url === '/edit') await sendBody(uncopied(servedLocalPieces(stored, 'edit')), response);
        else response.end(stored);
      });
      // Port 0 lets the system pick a free port, which can be read from the server only once it
      // listens.
      await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
      const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
      try {
        const times: Record<string, number[]> = { '/edit': [], '/as-it-is': [] };
        // The first 20 rounds only warm up, which leaves 40 times for each address. Both are asked
        // in every round, so a slow spell of the machine falls on both.
        for (let round = 0; round < 60; round++)
          for (const [address, taken] of Object.entries(times)) {
            const start = performance.now();
            // Reading the body to its end puts the whole transfer into the time, not just the wait
            // for the headers.
            await (await fetch(origin + address)).arrayBuffer();
            if (round >= 20) taken.push(performance.now() - start);
          }
        return {
          ours: median(times['/edit']!),
          reference: median(times['/as-it-is']!),
          aim: { times: 1.5 },
        };
      } finally {
        server.closeAllConnections();
        server.close();
        await rm(folder, { recursive: true });
      }
    },
  },
];

function longDocument(): string {
  // Nothing in these paragraphs matches MARKED in served-html.ts, so holdsMark has to look through
  // the whole document before it can say no.
  const paragraph = (n: number) =>
    `<p data-lumivex-ele-id="p${n}">Paragraph ${n}: the café’s menu lists soups, and each of them is a small story that someone told a neighbour, who told the cook, who wrote it down on a card.</p>\n`;
  const body = Array.from({ length: 10_000 }, (_, n) => paragraph(n)).join('');
  return `<!doctype html>\n<html lang="en"><head><meta charset="utf-8"><title>Long</title></head>\n<body data-lx-visual="doc@v1"><article data-lx-doc>\n${body}</article></body></html>\n`;
}

/**
 * Sorts the given array in place. Of 40 times it takes index 20, the upper of the two middle ones.
 */
function median(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}
