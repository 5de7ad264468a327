// Where the other languages' texts lie. As plain data they are read in a few milliseconds; as code they would be compiled.

const MAIN = import.meta.glob<string>('../../i18n/main/*.json', {
  eager: true,
  query: '?url',
  import: 'default',
});

/** The teammate screens' fragments. */
const FRAGMENTS = import.meta.glob<string>('../../i18n/teammate-w3/*/*.json', {
  eager: true,
  query: '?url',
  import: 'default',
});

/** None for English, and for what is no language of the app. */
export function textAddresses(code: string): string[] {
  return Object.entries({ ...FRAGMENTS, ...MAIN }).flatMap(([path, address]) =>
    path.endsWith(`/${code}.json`) ? address : [],
  );
}
