/*
 * Builds the tax papers as data when the module loads. Form numbers mostly stand under xx, a key
 * that fam treats like that of a language, while wordier names stand under en and vi. The xx
 * strings spell out their plurals behind the semicolon; the English ones leave that to the
 * spelling rules of english.
 */
import { english, fam } from '../doc-family.ts';

/**
 * A hyphen in a name matches with or without a separator, so "w-9" also finds "w9". A space
 * demands one, which is why "cp 575" and "cp575" are both listed. The 1099 family has nine
 * singulars under xx and the single plural "1099s", since fam reads the two lists independently. A
 * final true adds the periodic property; without it the property is absent, not false.
 */
export const TAX = [
  fam(
    'tax-return',
    'tax',
    {
      en: english(
        'tax return|income tax return|tax filing|federal return|state return|1040|form 1040|tax declaration|filed taxes|state tax return|federal tax return|self assessment|tax paper',
      ),
      vi: 'tờ khai thuế|tờ khai thuế tncn|quyết toán thuế|tờ khai quyết toán thuế|tờ khai quyết toán|hồ sơ thuế|quyết toán thuế tncn|tờ khai thu nhập',
    },
    true,
  ),
  fam(
    'w2',
    'tax',
    { xx: 'w-2|form w-2;w-2s', en: english('wage and tax statement'), vi: 'giấy w2|mẫu w2' },
    true,
  ),
  fam('w9', 'tax', { xx: 'w-9|form w-9;w-9s', en: english('w-9 form'), vi: 'mẫu w9' }),
  fam('w4', 'tax', { xx: 'w-4|form w-4;w-4s', en: english('withholding certificate|withholding form') }),
  fam(
    '1099',
    'tax',
    {
      xx: '1099|form 1099|1099-nec|1099-misc|1099-int|1099-div|1099-k|1099-b|1099-r;1099s',
      vi: 'mẫu 1099|giấy 1099',
    },
    true,
  ),
  fam('k1', 'tax', { xx: 'schedule k-1|form k-1;k-1s', en: english('k-1 form') }, true),
  fam('ein-letter', 'tax', {
    en: english(
      'ein letter|ein confirmation letter|ein confirmation|cp 575|cp575|147c letter|irs letter|irs notice|ss-4 letter|tax letter',
    ),
    vi: 'thư ein|thư irs|thư cấp ein|thư của thuế',
  }),
  fam(
    'vat-return',
    'tax',
    {
      en: english(
        'vat return|sales tax return|gst return|vat declaration|sales tax report|quarterly tax return|941|form 941',
      ),
      vi: 'tờ khai thuế gtgt|tờ khai vat|tờ khai thuế giá trị gia tăng|báo cáo thuế|báo cáo thuế gtgt|tờ khai thuế quý',
    },
    true,
  ),
  fam('tax-certificate', 'tax', {
    en: english(
      'tax certificate|tax registration certificate|tax clearance certificate|withholding tax certificate|certificate of tax paid|tax exemption certificate|resale certificate|tax residency certificate',
    ),
    vi: 'giấy chứng nhận đăng ký thuế|chứng từ khấu trừ thuế|giấy nộp thuế|giấy nộp tiền thuế|giấy xác nhận nộp thuế|thông báo mã số thuế|chứng từ khấu trừ thuế tncn',
  }),
  fam(
    'property-tax',
    'tax',
    {
      en: english(
        'property tax bill|property tax statement|council tax bill|real estate tax bill|property tax notice|council tax statement',
      ),
      vi: 'thuế nhà đất|thông báo thuế đất|thuế đất|thuế sử dụng đất|thông báo nộp thuế đất',
    },
    true,
  ),
  fam('customs-declaration', 'tax', {
    en: english('customs declaration|customs form|import declaration|export declaration|customs entry'),
    vi: 'tờ khai hải quan|tờ khai xuất khẩu|tờ khai nhập khẩu|tờ khai hải quan điện tử',
  }),
];
