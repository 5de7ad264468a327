// Browsers learn new ones: each is to be known here.
import { expect, test } from 'vitest';
import { runsAsMarkup } from './runs-as-markup.ts';

test('whatever a browser calls a handler of events runs', () => {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'animate');
  const elements = ['div', 'body', 'video', 'form', 'dialog'].map((name) => document.createElement(name));
  const names = new Set<string>();
  // A handler is an inherited property of the element, and `for in` walks the prototypes too, so
  // the names come from the browser itself.
  for (const one of [svg, ...elements]) for (const name in one) if (/^on[a-z]+$/.test(name)) names.add(name);
  // An empty set would let the next check pass without testing anything.
  expect(names.size).toBeGreaterThan(100);
  expect([...names].filter((name) => !runsAsMarkup(`<b ${name}="more()">`))).toEqual([]);
});
