// Asks as people type them: each is known by its language, what it asks for is found, and what is said around it is not
// searched for.

import { expect, test } from 'vitest';
import { matchFamilies } from '../../families/match-families.ts';
import { genericKindHits, genericPeriods, genericStrip } from '../../request/generic-words.ts';
import { askLocales } from '../ask-locales.ts';

/**
 * Months count from 0 in a Date, so this is 15 May 2026. Asks for "last month" are reckoned from
 * this fixed day and must give 4, for April, whenever the tests are run. Moving it to another
 * month would change what those rows expect.
 */
const MAY = new Date(2026, 4, 15);

/** The papers that an ask names, "+" for several of one, its kinds of file, and its months. */
function found(ask: string, locale: string): string {
  // matchFamilies is given the ask alone, without the locale, so the paper has to be recognised
  // from the words themselves. "die Verträge mit Vodafone" gives "contract+", while "il contratto
  // d'affitto firmato" gives plain "lease".
  const papers = matchFamilies(ask).map(({ family, plural }) => family + (plural ? '+' : ''));
  // Kinds of file get no plus sign, even where the ask has them in the plural: "die Fotos vom
  // Urlaub auf Kreta" is expected as "image".
  const kinds = genericKindHits(ask, [locale]).map(({ slot }) => slot);
  // The order is fixed as papers, kinds, months, and the expected strings in the table follow it.
  // A part with nothing found adds no space. The months count from 1 here, unlike in MAY: "las
  // nominas de marzo y abril" becomes "payslip+ 3 4".
  return [...papers, ...kinds, ...genericPeriods(ask, MAY, [locale]).months].join(' ');
}

// Each row holds the locale, the ask, what found() must give and what must be left after
// stripping. Many asks are spelled carelessly on purpose of the check: "nominas" and "wyciag" lack
// their accents, "Steuererklaerung" writes out its umlaut, and "shaadi ki photo bhejo na" is Hindi
// in Latin letters. Correcting such spellings would take away what these rows cover.
test.each([
  ['es', 'mándame la última factura de la luz porfa', 'electric-bill', 'factura de la luz'],
  ['es', '¿tienes las fotos de la boda de Lucía?', 'image', '¿ las fotos de la boda de Lucía?'],
  ['es', 'necesito las nominas de marzo y abril', 'payslip+ 3 4', 'las nominas de marzo y abril'],
  ['fr', "tu peux m'envoyer mon dernier bulletin de salaire stp", 'payslip', 'mon bulletin de salaire'],
  ['fr', 'où sont les photos de Noël ?', 'image', 'les photos de Noël ?'],
  ['fr', "il me faut la carte d'identité de Paul", 'id-card', "la carte d'identité de Paul"],
  ['de', 'kannst du mir bitte die letzte Stromrechnung schicken', 'electric-bill', 'die Stromrechnung'],
  ['de', 'hast du noch die Fotos vom Urlaub auf Kreta?', 'image', 'die Fotos vom Urlaub auf Kreta?'],
  ['de', 'Steuererklaerung vom letzten Monat', 'tax-return 4', 'Steuererklaerung vom letzten Monat'],
  ['de', 'die Verträge mit Vodafone', 'contract+', 'die Verträge mit Vodafone'],
  ['it', "mi serve il contratto d'affitto firmato", 'lease', "il contratto d'affitto firmato"],
  ['it', 'hai le foto del compleanno di Giulia?', 'image', 'le foto del compleanno di Giulia?'],
  [
    'pt',
    'me manda a conta de luz do mês passado por favor',
    'electric-bill 4',
    'a conta de luz do mês passado',
  ],
  ['pt', 'cadê as fotos do casamento da Ana', 'image', 'as fotos do casamento da Ana'],
  ['nl', 'kun je me de factuur van vorige maand sturen', 'invoice 4', 'de factuur van vorige maand'],
  ['nl', "heb je nog de foto's van het feestje van Sanne?", 'image', "de foto's van het feestje van Sanne?"],
  ['pl', 'możesz mi wysłać umowę najmu?', 'lease', 'umowę najmu?'],
  ['pl', 'pokaz ostatni wyciag bankowy', 'bank-statement', 'wyciag bankowy'],
  ['ru', 'найди последнюю выписку по счёту', 'bank-statement', 'выписку по счёту'],
  ['ru', 'скинь пожалуйста фотки с дня рождения Маши', 'image', 'фотки с дня рождения Маши'],
  ['tr', 'son elektrik faturasını atar mısın', 'electric-bill', 'elektrik faturasını'],
  ['tr', 'düğün fotoğrafları nerede', 'image', 'düğün fotoğrafları'],
  ['tr', 'bana gecen ayin maas bordrosu lazim', 'payslip 4', 'gecen ayin maas bordrosu'],
  ['id', 'tolong kirimin slip gaji bulan Maret dong', 'payslip 3', 'slip gaji bulan Maret'],
  ['id', 'foto liburan bali mana ya', 'image', 'foto liburan bali'],
  ['ar', 'ابعت لي فاتورة الكهرباء الأخيرة لو سمحت', 'electric-bill', 'فاتورة الكهرباء'],
  ['ar', 'وين الصور من عرس سارة؟', 'image', 'الصور من عرس سارة؟'],
  ['ar', 'أحتاج عقد الايجار الموقع', 'lease', 'عقد الايجار الموقع'],
  ['hi', 'मुझे पिछले महीने का बिजली का बिल भेज दो', 'electric-bill 4', 'पिछले महीने का बिजली का बिल'],
  ['hi', 'shaadi ki photo bhejo na', 'image', 'shaadi ki photo na'],
  ['ja', '先月の電気代の請求書を送ってください', 'electric-bill 4', '先月 電気代 請求書'],
  ['ja', '沖縄旅行の写真どこだっけ', 'image', '沖縄旅行 写真'],
  ['ko', '지난달 급여명세서 좀 보내줘', 'payslip 4', '지난달 급여명세서'],
  ['ko', '제주도 여행 사진 어디 있어?', 'image', '제주도 여행 사진 ?'],
  ['zh', '帮我找一下上个月的电费账单', 'electric-bill 4', '上个月 电费账单'],
  ['zh', '我需要三月份的工资条', 'payslip 3', '三月份 工资条'],
  ['zh-tw', '租約放在哪裡', 'lease', '租約'],
  ['zh-tw', '上個月的薪資單傳給我 謝謝', 'payslip 4', '上個月 薪資單'],
  ['yue', '唔該send返上個月張糧單俾我', 'payslip 4', '上個月張糧單'],
  ['yue', '搵返啲沖繩嘅相', 'image', '啲沖繩 相'],
])('%s: %s', (locale, ask, things, left) => {
  // Other locales may be given along with the expected one, since only its presence is checked.
  // The two checks below use the locale of the row, not this result, so they test the word lists
  // of that language by themselves. They run only once this one has passed.
  expect(askLocales(ask)).toContain(locale);
  // The whole string is compared, so something found in excess fails just as something missed
  // does: "foto liburan bali mana ya" has to give "image" with no paper and no month beside it.
  expect(found(ask, locale)).toBe(things);
  // Only these three groups of words are taken out, so words for a period stay: "de factuur van
  // vorige maand" keeps its month, though found() has read it as 4. A word for the newest paper
  // does go, as "mon dernier bulletin de salaire" becomes "mon bulletin de salaire", yet "letzten"
  // in "vom letzten Monat" stays because it belongs to the period. Spaces and marks count too:
  // "先月の電気代の請求書を送ってください" must leave "先月 電気代 請求書", with one space where a particle stood, and a
  // question mark may remain by itself, as in "제주도 여행 사진 ?".
  expect(genericStrip(ask, [locale], ['filler', 'frame', 'latest'])).toBe(left);
});
