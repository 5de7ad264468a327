// A page has a picture that lies at another port of this computer, where anybody may listen.
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { TEST_BROWSER } from '../../../../scripts/test-browser.ts';
import { keyCookieName } from '../serving/who-is-asking.ts';
import { giveKey } from './app-cookies.ts';
import type { BrowserPipe } from './browser-pipe.ts';
import { WITH_FEATURES } from './driven-browser.ts';

// Cookies are by standard shared between the ports of a host, so the picture's request would
// normally carry the key to the stranger. Both servers use the same host name and cookie name,
// which leaves the port as the difference that has to keep them apart.
test('the windows’ browser sends their key, and what a service keeps there, to the program’s own port alone', async () => {
  const told: Record<string, string> = {};
  const listen = async (name: string, page: () => string): Promise<Server> => {
    const server = createServer(({ headers }, answer) => {
      // A later request overwrites an earlier one, so the checks see the cookies of the last
      // request to each server.
      told[name] = headers.cookie ?? '';
      answer.setHeader('Set-Cookie', `__Host-lx-sid=${name}; Path=/; Secure`);
      answer.setHeader('Content-Type', 'text/html');
      answer.end(page());
    }).listen(0, '127.0.0.1');
    await once(server, 'listening');
    return server;
  };
  const portOf = (server: Server) => (server.address() as AddressInfo).port;
  // The stranger has to listen first, because the page of `own` contains its port.
  const stranger = await listen('stranger', () => '');
  const own = await listen('own', () => `<img src="http://app.lxlocal.localhost:${portOf(stranger)}/x.png">`);
  const browser = await chromium.launch({ ...TEST_BROWSER, args: [...TEST_BROWSER.args!, WITH_FEATURES] });
  try {
    // As the windows of the program: in the browser's own context.
    const cdp = await browser.newBrowserCDPSession();
    const send = (method: string, about: object) => cdp.send(method as never, about as never);
    const page = await browser.newPage();
    const address = `http://app.lxlocal.localhost:${portOf(own)}/`;
    const { targetInfo } = await (await page.context().newCDPSession(page)).send('Target.getTargetInfo');
    const { browserContextId } = targetInfo;
    // `newPage` makes a context of its own, so cookie commands must name that context or the page
    // would not see what they set.
    const pipe = { send: (method: string, about: object) => send(method, { ...about, browserContextId }) };
    const old = { url: address.replace('http:', 'https:'), path: '/', secure: true, expires: Date.now() };
    await pipe.send('Storage.setCookies', {
      cookies: [{ ...old, name: keyCookieName(portOf(own)), value: 'of an earlier version' }],
    });
    await giveKey(pipe as unknown as BrowserPipe, address, 'secret');
    // The first visit brings the `Set-Cookie` answers, and the second shows which cookies are sent
    // back.
    for (let times = 0; times < 2; times++) await page.goto(address);
    // The exact text also shows that the value of the earlier cookie is gone: the key's name
    // appears once, with `secret`.
    expect(told.own).toBe(`${keyCookieName(portOf(own))}=secret; __Host-lx-sid=own`);
    expect(told.stranger).toBe('__Host-lx-sid=stranger');
  } finally {
    await browser.close();
    for (const server of [own, stranger]) server.close();
  }
});
