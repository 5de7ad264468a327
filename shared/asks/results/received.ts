// Whether a file came from somebody else, by the folder in which it lies.

/** Folders in small letters, into which programs put what comes in. */
export const RECEIVED_SEGMENTS: ReadonlySet<string> = new Set([
  'downloads',
  'mail downloads',
  'received files',
  'bluetooth exchange folder',
  'telegram desktop',
  'whatsapp images',
  'whatsapp documents',
  'whatsapp video',
  'wechat files',
  'zalo received files',
  'skype received files',
  'tải về',
  'tải xuống',
]);

/** A folder and the one inside it. */
export const RECEIVED_PAIRS: readonly (readonly [string, string])[] = [
  ['whatsapp', 'media'],
  ['telegram', 'documents'],
  ['outlook', 'attachments'],
  ['mail', 'attachments'],
  ['messages', 'attachments'],
  ['zalo', 'received'],
  ['signal', 'attachments'],
];

export function receivedByPath(path: string, extra: readonly string[] = []): boolean {
  const place = normalized(path);
  const folders = place.split('/').slice(0, -1);
  return (
    folders.some(
      (folder, at) =>
        RECEIVED_SEGMENTS.has(folder) ||
        RECEIVED_PAIRS.some(([outer, inner]) => folder === outer && folders[at + 1] === inner),
    ) || extra.some((folder) => isWithin(place, normalized(folder)))
  );
}

function isWithin(place: string, folder: string): boolean {
  let end = folder.length;
  while (folder[end - 1] === '/') end--;
  return end > 0 && place.startsWith(`${folder.slice(0, end)}/`);
}

function normalized(path: string): string {
  return path.replaceAll('\\', '/').toLowerCase().normalize('NFC');
}
