/*
 * Runs the picture fetcher against a small server on this computer that answers by path, and
 * checks the address rule by itself on a table. The usual rule refuses this computer, so the tests
 * that need an answer pass a rule of their own.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { isOnTheWeb } from './from-web.ts';
import { fetchWebPicture } from './web-picture.ts';

let server: Server;
let origin: string;
let asked = 0;

beforeAll(async () => {
  server = createServer(({ url }, response) => {
    asked++;
    // The new address has an encoded space, so the expected name shows that it was decoded and
    // taken from where the picture ended up.
    if (url === '/moved') response.writeHead(302, { location: '/the%20quay.png' }).end();
    else if (url === '/inside') response.writeHead(302, { location: 'http://127.0.0.2/secret.png' }).end();
    else if (url === '/page') response.writeHead(200, { 'content-type': 'text/html' }).end('<p>');
    else response.writeHead(200, { 'content-type': 'image/png; x=1' }).end('PNG');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  origin = `http://localhost:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

const onlyServer = (address: string) => address === '127.0.0.1';

test('a picture comes with its name and kind, also from where it has moved to', async () => {
  const data = Buffer.from('PNG').toString('base64');
  expect(await fetchWebPicture(`${origin}/moved`, onlyServer)).toEqual({
    data,
    name: 'the quay.png',
    mimeType: 'image/png',
  });
});

test.each(['/inside', '/page'])('what is no picture of the web is refused: %s', async (path) => {
  await expect(fetchWebPicture(origin + path, onlyServer)).rejects.toMatchObject({ status: 422 });
});

test("an address in the person's own network is never asked", async () => {
  const { port } = new URL(origin);
  asked = 0;
  const hosts = ['localhost', '127.0.0.1', '2130706433', '[::ffff:127.0.0.1]'];
  for (const host of hosts)
    await expect(fetchWebPicture(`http://${host}:${port}/a.png`)).rejects.toMatchObject({ status: 422 });
  await expect(fetchWebPicture('file:///etc/passwd')).rejects.toMatchObject({ status: 422 });
  expect(asked).toBe(0);
});

// In 64:ff9b::7f00:1 and 2002:7f00:1:: the groups 7f00 and 1 are the four bytes of 127.0.0.1.
test.each([
  ['93.184.215.14', true],
  ['2606:2800:21f:cb07::1', true],
  ['10.1.2.3', false],
  ['169.254.169.254', false],
  ['172.20.0.1', false],
  ['::1', false],
  ['fd00::1', false],
  ['fe80::1', false],
  ['::ffff:8.8.8.8', false],
  ['64:ff9b::7f00:1', false],
  ['2002:7f00:1::', false],
])('%s on the web: %s', (address, isOpen) => {
  expect(isOnTheWeb(address)).toBe(isOpen);
});
