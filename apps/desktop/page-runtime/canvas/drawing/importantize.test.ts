/*
 * Feeds small stylesheets to `importantize` and compares the whole output, spacing included.
 */
import { expect, test } from 'vitest';
import { importantize } from './importantize.ts';

// Among them are semicolons and braces inside brackets and strings, which must not end a
// declaration.
test.each([
  ['a{color:red;margin:0 !IMPORTANT}', 'a{color:red!important;margin:0 !IMPORTANT}'],
  ['/* a { */ b { color: red }', ' b { color: red!important }'],
  ['@media print { a { top: 0; } }', '@media print { a { top: 0!important; } }'],
  ['@keyframes k { from { top: 0 } } a{left:0}', '@keyframes k { from { top: 0 } } a{left:0!important}'],
  ['a{background:url(data:image/png;base64,x)}', 'a{background:url(data:image/png;base64,x)!important}'],
  ['a::after{content:"};\\"";top:0}', 'a::after{content:"};\\""!important;top:0!important}'],
])('%s', (css, marked) => expect(importantize(css)).toBe(marked));
