// The archive that every office file is: its parts, and how they point to each other.
import { strToU8, zipSync } from 'fflate';

export const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
export const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';
const TYPES = 'application/vnd.openxmlformats-officedocument';

export interface OfficePart {
  path: string;
  /** What comes behind "application/vnd.openxmlformats-officedocument." in its type. */
  type: string;
  xml: string;
}

/** The first part is the one that a program opens. The others are what it points to, as "rId1", "rId2" and so on. */
export function officePackage(parts: readonly [OfficePart, ...OfficePart[]]): Uint8Array<ArrayBuffer> {
  const [main, ...others] = parts;
  const [folder, name] = main.path.split('/') as [string, string];
  const overrides = parts.map(
    ({ path, type }) => `<Override PartName="/${path}" ContentType="${TYPES}.${type}+xml"/>`,
  );
  const types = `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${overrides.join('')}</Types>`;
  const files: Record<string, string> = {
    '[Content_Types].xml': types,
    '_rels/.rels': links([`${OFFICE}/officeDocument`, main.path]),
    ...Object.fromEntries(parts.map(({ path, xml }) => [path, xml])),
  };
  if (others.length > 0)
    files[`${folder}/_rels/${name}.rels`] = links(
      ...others.map(({ path, type }): [string, string] => [
        `${OFFICE}/${type.split('.').at(-1)}`,
        path.slice(folder.length + 1),
      ]),
    );
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, xml]) => [path, strToU8(XML + xml)])));
}

function links(...targets: [type: string, target: string][]): string {
  const each = targets.map(
    ([type, target], at) => `<Relationship Id="rId${at + 1}" Type="${type}" Target="${target}"/>`,
  );
  return `<Relationships xmlns="${PACKAGE}/relationships">${each.join('')}</Relationships>`;
}
