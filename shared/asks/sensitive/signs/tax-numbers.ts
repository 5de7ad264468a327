// Tax numbers: of employers and taxpayers in the United States, and of Vietnam.

import { einPrefixOk } from '../../fields/checks.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { termRe } from '../term-patterns.ts';
import { isNear } from './near.ts';

const TAX_NAME_RE = termRe(
  'w2|w-2|w 2|w9|w-9|w 9|w4|w-4|1040|1099|1098|k-1|k1|tax return|tax returns|tax form|tax forms|tax transcript|taxes|tax documents|p60|p45|' +
    'tờ khai thuế|quyết toán thuế|thuế tncn|mã số thuế|chứng từ thuế|declaración de la renta|avis d’impôt|avis d’imposition|steuerbescheid|steuererklärung|' +
    'dichiarazione dei redditi|imposto de renda|belastingaangifte|pit-37|源泉徴収票|完税证明|' +
    'declaraciones de la renta|avis d’impôts|steuerbescheide|steuererklärungen|dichiarazioni dei redditi|belastingaangiften',
);
const EIN_NAME_RE = termRe('ein|ein letter|ein confirmation|cp575|cp 575|147c|ss-4|ss4|tax id');
const EIN_RE = /(?<![\p{L}\p{N}]|[\p{L}\p{N}]-)(\d{2})-\d{7}(?![\p{L}\p{N}]|-\d)/gu;
const EIN_CTX = termRe(
  'ein|fein|employer identification|employer id|employer’s id|employer’s federal|federal tax id|federal id|federal identification|tax id|tin|taxpayer identification|payer’s tin|irs|internal revenue',
);
const IRS_NOTICE_RE =
  /(?<![\p{L}\p{N}])(?:cp ?(?:575|565|2000|14|501|503|504)[a-g]?|147 ?c|lt ?11|letter 1058)(?![\p{L}\p{N}])/gu;
const IRS_NOTICE_CTX = termRe(
  'internal revenue service|department of the treasury|employer identification number|taxpayer',
);
const ITIN_RE =
  /(?<![\p{L}\p{N}]|\d-)9\d{2}[- ](?:5\d|6[0-5]|7\d|8[0-8]|9[0-24-9])[- ]\d{4}(?![\p{L}\p{N}]|-\d)/gu;
const ITIN_CTX = termRe('itin|individual taxpayer|taxpayer identification|tin|ssn|social security');
const VN_MST_RE = /(?<![\p{L}\p{N}]|\d[.,-])\d{10}(?:-?\d{3})?(?![\p{L}\p{N}]|[.,]\d)/gu;
const VN_MST_CTX = termRe('mst|mã số thuế|mã thuế|tax code|vat code|vat no|mã số doanh nghiệp');

export function hasTaxId({ folded }: PaperText, name: string): boolean {
  if (TAX_NAME_RE.test(name) || EIN_NAME_RE.test(name)) return true;
  return (
    folded.matchAll(EIN_RE).some((ein) => einPrefixOk(ein[1]!) && isNear(folded, ein, [120, 60], EIN_CTX)) ||
    folded.matchAll(IRS_NOTICE_RE).some((notice) => isNear(folded, notice, [200, 200], IRS_NOTICE_CTX)) ||
    folded.matchAll(ITIN_RE).some((itin) => isNear(folded, itin, [80, 40], ITIN_CTX)) ||
    folded.matchAll(VN_MST_RE).some((mst) => isNear(folded, mst, [60, 10], VN_MST_CTX))
  );
}
