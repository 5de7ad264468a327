/*
 * Runs agent strings and brand hints through browserOf and osOf, and compares what installPath
 * makes of them with a short text. Each row is then run again with the prompt ready, which must
 * win even where the path was "none".
 */
import { expect, test } from 'vitest';
import { browserOf, installPath, osOf } from './install-path.ts';

const CHROME =
  'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0 Safari/537.36';
const ANDROID = CHROME.replace('X11; Linux x86_64', 'Linux; Android 15; Pixel 9');
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1 (KHTML, like Gecko) ';
/**
 * Keeps "Mac OS X" in the text, so these rows fail if osOf looks for Mac before iPhone.
 */
const IPHONE = MAC.replace('Macintosh; Intel', 'iPhone; CPU iPhone OS 18 like');

test.each([
  [CHROME, [], 'menu chrome linux'],
  [`${CHROME} Edg/140.0`, [], 'menu edge linux'],
  [CHROME, ['Not/A)Brand', 'Google Chrome', 'Microsoft Edge'], 'menu edge linux'],
  [ANDROID, [], 'menu chrome android'],
  [`${MAC}Version/18.0 Safari/605.1`, [], 'menu safari mac'],
  [`${IPHONE}CriOS/140.0 Safari/605.1`, [], 'menu chrome ios'],
  [`${IPHONE}Version/18.0 Safari/605.1`, [], 'menu safari ios'],
  ['Mozilla/5.0 (Windows NT 10.0) Safari/534.5', [], 'none'],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0', [], 'none'],
])('%s %o: %s', (agent, brands, path) => {
  const browser = browserOf(
    agent,
    brands.map((brand) => ({ brand })),
  );
  const facts = { standalone: false, promptReady: false, browser, os: osOf(agent) };
  // Relies on the order of the keys: kind, browser, os.
  expect(Object.values(installPath(facts)).join(' ')).toBe(path);
  expect(installPath({ ...facts, promptReady: true })).toEqual({ kind: 'prompt' });
});
