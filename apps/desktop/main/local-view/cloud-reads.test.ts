/*
 * Points the reads at a server on this computer that keeps the requests it gets, so the tests can
 * check what went out as well as what came back. The server and its list are new for each test, so
 * the length of the list tells how many questions got through.
 */
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { CloudAnswer } from '../local-api/routes/account.ts';
import { createCloudReads } from './cloud-reads.ts';

let server: Server;
let asked: IncomingMessage[];
let origin: string;

beforeEach(async () => {
  asked = [];
  server = createServer((request, response) => {
    asked.push(request);
    // "é" takes two bytes in UTF-8, so it comes out right only if the body is passed on byte for
    // byte.
    response.writeHead(request.url?.includes('none') ? 404 : 200, { 'Content-Type': 'text/x-design' }).end('é');
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterEach(() => server.close());

const reads = (credential: () => string | null, at = origin) =>
  createCloudReads({ origin: at, credential, usageHeaders: () => ({ 'X-Use': 'app' }) });
const seen = ({ status, contentType, body }: CloudAnswer) => [
  status,
  contentType,
  new TextDecoder().decode(body),
];

test('designs come with the person’s token when there is one, and nothing else is asked for', async () => {
  const held = reads(() => 'secret');
  expect(seen(await held.get('/templates/kit?locale=fr'))).toEqual([200, 'text/x-design', 'é']);
  expect(asked[0]!.url).toBe('/api/v1/templates/kit?locale=fr');
  expect(asked[0]!.headers).toMatchObject({
    authorization: 'Bearer secret',
    'x-lx-client': 'desktop/local-designs',
    'x-use': 'app',
  });
  // A token that can't be had counts as none: the design is still asked for, without the header.
  const failing = reads(() => {
    throw new Error('locked');
  });
  expect((await failing.get('/templates/none')).status).toBe(404);
  expect(asked[1]!.headers.authorization).toBeUndefined();

  const refused = [403, 'text/plain', 'Not available in Private Mode'];
  // A URL parser takes %2e%2e for two dots and a backslash for a slash, but leaves %2f as it is.
  // So the path is checked both before and after it is resolved.
  for (const path of [
    '/auth/me',
    '/templates/../auth/me',
    '/templates/%2e%2e/auth/me',
    '/templates/..%2fauth/me',
    '/templates/..\\auth/me',
    '//elsewhere.example/templates/',
  ])
    expect(seen(await held.get(path)), path).toEqual(refused);
  expect(seen(await held.account('POST', '/auth/me'))).toEqual(refused);
  expect(seen(await held.account('GET', '/account/profile/../keys'))).toEqual(refused);
  // Still the two requests from above: none of the refused ones went out.
  expect(asked).toHaveLength(2);
});

test('the account is read with a token only, and a service that is away is an answer too', async () => {
  // This 401 is made here, without asking the service.
  expect((await reads(() => null).account('GET', '/auth/me')).status).toBe(401);
  expect(asked).toHaveLength(0);
  await reads(() => 'secret').account('PATCH', '/account/profile', { displayName: 'Ada' });
  expect([asked[0]!.method, asked[0]!.headers['content-type']]).toEqual(['PATCH', 'application/json']);

  // Counts on nothing listening at port 1, so that the connection fails.
  const away = reads(() => 'secret', 'http://127.0.0.1:1');
  expect(seen(await away.account('GET', '/auth/me'))).toEqual([502, 'application/json', '{"error":"offline"}']);
  expect(seen(await away.get('/templates/kit'))[2]).toContain('Templates are unavailable');
});
