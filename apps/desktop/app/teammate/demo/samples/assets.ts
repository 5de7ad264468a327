// The sample pictures, films and sounds. They are files beside the program's own, and none is loaded before it is shown.

const ADDRESSES = import.meta.glob<string>('../media/*', { query: '?url', import: 'default', eager: true });

/** Their addresses, by file name. */
export const assets: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(ADDRESSES).map(([path, address]) => [
    path.slice(path.lastIndexOf('/') + 1),
    new URL(address, import.meta.url).href,
  ]),
);
