/*
 * Guards the look of tools in two ways: LOOK has to agree with the shell's stylesheet, read from
 * disk as text, and isolatedCss has to rewrite sample rules into exactly the expected strings.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { isolatedCss } from './isolated-css.ts';
import { LOOK } from './tool-look.ts';

test("tools in the frame have the shell's colours, sizes and motion", () => {
  const css = readFileSync(new URL('../../../app/core/kit/look.css', import.meta.url), 'utf8');
  const shell = Object.fromEntries(
    [...css.slice(0, css.indexOf('}')).matchAll(/(--ds-[\w-]+):\s*([^;]+);/g)].map(([, name, value]) => [
      name,
      value,
    ]),
  );
  // Just the stylesheet's first block is read. The shell may declare more properties than LOOK,
  // but a LOOK value must match character for character.
  expect(shell).toMatchObject(LOOK);
});

const IN = ':where([data-lxk-tool],[data-lxk-tool] *):not(#lxk#lxk#lxk)';

test.each([
  ['.a:hover { color: red }', `${IN}.a:hover{ color: red !important}`],
  ['.a > p::before, b { top: 0 }', `.a > p${IN}::before,b${IN}{ top: 0 !important}`],
  ['.a { background: url("x;y,z"); --b: 1 }', `${IN}.a{ background: url("x;y,z") !important; --b: 1 }`],
  ['.a { opacity: 0; transform: none }', `${IN}.a{ opacity: 0; transform: none }`],
  [
    '@keyframes k { from { top: 1px } 50% { top: 2px } }',
    '@keyframes k { from { top: 1px } 50% { top: 2px } }',
  ],
  ['@media (x) { .a { top: 0 } }', `@media (x) {${IN}.a{ top: 0 !important} }`],
])('%s', (css, isolated) => {
  expect(isolatedCss(css).replace(/\s+/g, ' ')).toBe(isolated);
});
