/** How readers of a language call a figure and a table, as the stylesheet of documents writes it before their numbers. */
export function captionWords(lang: string): readonly [figure: string, table: string] {
  return WORDS[lang.trim().toLowerCase().split(/[-_]/)[0]!] ?? ['Figure', 'Table'];
}

const WORDS: Readonly<Record<string, readonly [figure: string, table: string]>> = {
  de: ['Abbildung', 'Tabelle'],
  es: ['Figura', 'Tabla'],
  fr: ['Figure', 'Tableau'],
  it: ['Figura', 'Tabella'],
  nl: ['Figuur', 'Tabel'],
  pl: ['Rysunek', 'Tabela'],
  pt: ['Figura', 'Tabela'],
};
