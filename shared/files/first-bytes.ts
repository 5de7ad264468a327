// What a file is, told by its first bytes, whatever its name or its sender says.

/** Null for everything that could run, and for what isn't known. */
export function typeByFirstBytes(bytes: Uint8Array): string | null {
  const text = (from: number, to: number) => String.fromCharCode(...bytes.subarray(from, to));
  if (text(0, 5) === '%PDF-') return 'application/pdf';
  if (text(0, 8) === '\x89PNG\r\n\x1a\n') return 'image/png';
  if (text(0, 3) === '\xff\xd8\xff') return 'image/jpeg';
  if (/^GIF8[79]a/.test(text(0, 6))) return 'image/gif';
  if (text(0, 4) === 'RIFF' && text(8, 12) === 'WEBP') return 'image/webp';
  if (text(0, 4) === '\x1aE\xdf\xa3') return text(4, 64).includes('webm') ? 'video/webm' : null;
  // Old films of that kind begin with their parts.
  if (/^(?:moov|mdat|wide|free)$/.test(text(4, 8))) return 'video/quicktime';
  if (text(4, 8) !== 'ftyp') return null;
  if (text(8, 12) === 'qt  ') return 'video/quicktime';
  // Phones take pictures and sounds in such files, too.
  return /^(?:isom|iso[2-9]|mp4[12]|avc1|M4V|dash|MSNV|3g[p2])/.test(text(8, 12)) ? 'video/mp4' : null;
}
