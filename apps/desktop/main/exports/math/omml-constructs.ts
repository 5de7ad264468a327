// The markup of office equations: runs of signs, and the constructs that hold them.
import { xmlEscape } from '#shared/exports/xml-escape.ts';

/** Upright, bold, italic, both, or words as in a sentence. Without one, letters are italic. */
export type RunStyle = 'p' | 'b' | 'i' | 'bi' | 'words';

export function run(text: string, style?: RunStyle): string {
  const setting = style === 'words' ? '<m:nor/>' : style ? `<m:sty m:val="${style}"/>` : '';
  const space = /^\s|\s$/.test(text) ? ' xml:space="preserve"' : '';
  return `<m:r>${setting && `<m:rPr>${setting}</m:rPr>`}<m:t${space}>${xmlEscape(text)}</m:t></m:r>`;
}

/** Stands where a program wants something and the formula has nothing: else a dotted box is drawn. */
export const BLANK = run('\u200b', 'words');

/**
 * One construct with its settings, which must come in the order of the schema, and its arguments. An argument that is null
 * belongs to what the settings hide.
 */
export function construct(
  tag: string,
  settings: Readonly<Record<string, string | undefined>>,
  ...parts: readonly (readonly [name: string, omml: string | null])[]
): string {
  const said = Object.entries(settings).map(([name, value]) =>
    value === undefined ? '' : `<m:${name} m:val="${xmlEscape(value)}"/>`,
  );
  const held = parts.map(([name, omml]) => (omml === null ? `<m:${name}/>` : argument(name, omml)));
  return `<m:${tag}><m:${tag}Pr>${said.join('')}${CONTROL}</m:${tag}Pr>${held.join('')}</m:${tag}>`;
}

/** `columns` says how each one is aligned. Without `gap`, the columns touch. */
export function matrix(columns: readonly string[], rows: readonly string[][], hasGap = true): string {
  const gap = hasGap ? '' : '<m:cGpRule m:val="3"/><m:cGp m:val="0"/>';
  const sides = columns.map(
    (side) => `<m:mc><m:mcPr><m:count m:val="1"/><m:mcJc m:val="${side}"/></m:mcPr></m:mc>`,
  );
  const lines = rows.map((cells) => `<m:mr>${cells.map((omml) => argument('e', omml)).join('')}</m:mr>`);
  const settings = `<m:plcHide m:val="1"/>${gap}<m:mcs>${sides.join('')}</m:mcs>${CONTROL}`;
  return `<m:m><m:mPr>${settings}</m:mPr>${lines.join('')}</m:m>`;
}

function argument(name: string, omml: string): string {
  return `<m:${name}>${omml || BLANK}</m:${name}>`;
}

/** What a construct draws itself, such as the line of a fraction, looks like the runs around it. */
const CONTROL = '<m:ctrlPr/>';

/** Gives every run, and every construct's own signs, the properties that the writer of the file wants. */
export function withRunProps(omml: string, runProps: string): string {
  const bare = omml.replaceAll(CONTROL, runProps && `<m:ctrlPr>${runProps}</m:ctrlPr>`);
  return runProps
    ? bare.replace(/<m:t[ >]/g, (text) => runProps + text)
    : bare.replace(/<m:(\w+)Pr><\/m:\1Pr>/g, '');
}
