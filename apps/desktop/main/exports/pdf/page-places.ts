// On which page of a printed PDF the places stand that its links lead to.

/** Pages count from 1. Reads what our browser prints: its plain objects, in which only pictures and texts are packed. */
export function pagesOfPlaces(pdf: Uint8Array): Map<string, number> {
  const text = Buffer.from(pdf.buffer, pdf.byteOffset, pdf.byteLength).toString('latin1');
  const objects = new Map(
    [...text.matchAll(/(?:^|\n)(\d+) 0 obj\n([\s\S]*?)\nendobj/g)].map(([, id, content]) => [id!, content!]),
  );
  const catalog = [...objects.values()].find((content) => /^<<\/Type \/Catalog\b/.test(content)) ?? '';
  const refIn = (content: string, name: string) => new RegExp(`/${name} (\\d+) 0 R`).exec(content)?.[1] ?? '';

  const order = new Map<string, number>();
  const count = (id: string): void => {
    const content = objects.get(id) ?? '';
    const kids = /\/Kids \[([^\]]*)\]/.exec(content)?.[1];
    if (kids === undefined) order.set(id, order.size + 1);
    else for (const [, kid] of kids.matchAll(/(\d+) 0 R/g)) count(kid!);
  };
  count(refIn(catalog, 'Pages'));

  const places = objects.get(refIn(catalog, 'Dests')) ?? '';
  return new Map(
    [...places.matchAll(/\/([^\s/[\]<>()]+) \[(\d+) 0 R/g)].map(([, name, page]) => [
      nameOf(name!),
      order.get(page!) ?? 1,
    ]),
  );
}

function nameOf(written: string): string {
  const bytes = written.replace(/#([\da-f]{2})/gi, (_, hex) => String.fromCharCode(Number.parseInt(hex, 16)));
  return Buffer.from(bytes, 'latin1').toString('utf8');
}
