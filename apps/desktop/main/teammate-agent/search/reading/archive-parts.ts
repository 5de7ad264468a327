// What the archive of an office file holds. Embedded files, drawings, and the data behind pivot tables and links travel with
// it, too, and nobody sees them: a file counts as read only when each of its parts is known.
import { type Unzipped, unzipSync } from 'fflate';
import { isLogo, LOGO_BYTES } from './logos.ts';

/** How the file looks and hangs together. */
const SILENT =
  /^(?:\[Content_Types\]\.xml|mimetype|manifest\.rdf|(?:meta|settings)\.xml|(?:META-INF|Configurations2)\/.*|(?:.+\/)?_rels\/[^/]+|docProps\/[^/]+\.xml|customXml\/itemProps\d*\.xml|(?:word|ppt|xl)\/(?:theme|fonts|printerSettings|slideMasters|slideLayouts|notesMasters|handoutMasters|tags)\/[^/]+|word\/(?:styles|stylesWithEffects|settings|webSettings|fontTable|numbering|people|comments(?:Extended|Extensible|Ids))\.xml|ppt\/(?:presentation|presProps|viewProps|tableStyles|commentAuthors|authors|revisionInfo)\.xml)$/;
const PICTURE = /^(?:(?:word|ppt)\/media|Pictures|Thumbnails)\/|^docProps\/thumbnail\./;
const MOST_UNPACKED = 200 * 2 ** 20;

/** `worded` names the parts that are read. */
export function openParts(
  bytes: Uint8Array,
  worded: RegExp,
  unpack = true,
): { parts: Unzipped; isAll: boolean } {
  let claimed = 0;
  let isAll = true;
  const parts = unzipSync(bytes, {
    filter({ name, originalSize }) {
      const isPicture = PICTURE.test(name) && !name.endsWith('/');
      if (!worded.test(name) && (!isPicture || originalSize > LOGO_BYTES)) {
        if (!SILENT.test(name) && !name.endsWith('/')) isAll = false;
        return false;
      }
      claimed += originalSize;
      if (claimed > MOST_UNPACKED) throw new Error('the archive unpacks to more than a document can hold');
      return unpack || isPicture;
    },
  });
  for (const name of Object.keys(parts).filter((one) => PICTURE.test(one))) {
    if (!isLogo(parts[name]!)) isAll = false;
    delete parts[name];
  }
  return { parts, isAll };
}
