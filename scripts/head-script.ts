// What runs in the head of the start page, while the app's files are on their way.
import { minifySync } from 'vite';

/** The script that calls such a function, which may use nothing beside it, with what it is given: data, and functions like itself. */
export function headScript<Given extends unknown[]>(run: (...given: Given) => void, ...given: Given): string {
  const code = minifySync('head.js', `(${run})(GIVEN)`).code.trim().replace(/;$/, '');
  const values = given.map(written).join(', ');
  return `<script>${code.replace('GIVEN', () => values)}</script>\n    `;
}

function written(one: unknown): string {
  if (typeof one !== 'function') return JSON.stringify(one);
  // By itself it would be thrown out as unused.
  return minifySync('given.js', `GIVEN(${one})`)
    .code.trim()
    .replace(/^GIVEN\(|\);?$/g, '');
}
