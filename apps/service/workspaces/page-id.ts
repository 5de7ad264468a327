// The service knows pages by ids as well as by paths. Here an id is the drive path in another dress.

export function pageIdOf(path: string): string {
  return `page-${Buffer.from(path, 'utf8').toString('base64url')}`;
}

export function pathOfPageId(id: unknown): string {
  return Buffer.from(String(id).replace(/^page-/, ''), 'base64url').toString('utf8');
}
