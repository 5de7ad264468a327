// Words that are labels wherever they stand, also in capitals and without a colon.

import { fold } from '#shared/text/fold.ts';
import { fieldDefs } from '../fields/field-table.ts';
import { fieldWords } from '../fields/field-words.ts';
import { NUMBER_NAMES } from '../values/same-things.ts';

/** They stand beside values and name none that anybody asks for. */
const OTHERS =
  "surname|last name|family name|given names|given name|first name|middle name|name|full name|holder's name|nationality|country code|country of birth|place of birth|place of origin|place of residence|sex|gender|height|eyes|hair|authority|issuing authority|place of issue|type|code|class|restrictions|endorsements|address|signature|holder's signature|employer|employee|employee id|department|pay period|pay date|check number|" +
  'họ và tên|họ tên|họ|tên|giới tính|quốc tịch|quê quán|nơi sinh|nơi cấp|nơi thường trú|nơi cư trú|dân tộc|đặc điểm nhận dạng|hạng|loại|mã số|' +
  'apellidos|apellido|nombre|nombres|nacionalidad|sexo|lugar de nacimiento|domicilio|nom|prénom|prénoms|nationalité|sexe|lieu de naissance|autorité|nachname|vorname|vornamen|staatsangehörigkeit|geburtsort|geschlecht|behörde|anschrift|' +
  'amount due|total due|balance due|total amount due|due date|statement date|billing date|service address|previous balance|payments|new charges|current charges|minimum payment due|minimum payment|new balance|credit limit|net pay|gross pay|deductions|taxes|total';

let known: ReadonlySet<string> | undefined;

/** Whether a line or a cell is nothing but the name of a value, in any language: "Personeelsnummer", "Phone". */
export function isKnownLabel(text: string): boolean {
  known ??= new Set(
    [
      ...fieldDefs().flatMap(({ id, anchors }) => [...anchors.en, ...anchors.vi, ...fieldWords(id)]),
      ...NUMBER_NAMES,
      ...OTHERS.split('|'),
    ]
      .map(formOf)
      .filter((label) => /\p{L}/u.test(label)),
  );
  return known.has(formOf(text));
}

function formOf(text: string): string {
  return fold(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
