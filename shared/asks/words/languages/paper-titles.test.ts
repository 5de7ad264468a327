/*
 * Feeds short scans in several languages, with one neutral file name, to detectSensitive and
 * compares the labels it gives with the one expected, so that a pass rests on the text alone.
 */
import { expect, test } from 'vitest';
import { detectSensitive } from '../../sensitive/checks.ts';

// The rows with an empty label are near misses that must stay unlabelled: "Come leggere un
// estratto conto" holds the bank title "Estratto conto" inside a longer sentence, and "Rezept für
// Apfelkuchen" is a recipe for a cake.
test.each([
  [
    'bank-account',
    'Выписка по счёту\nВладелец счёта: Иванов\n02.03.2024 Покупка -500,00\nОстаток 15 000,00 руб',
  ],
  ['bank-account', '銀行月結單\n戶口號碼 012-345678-901\n2024/03/02 提款 5,000.00\n結餘 120,000.00'],
  ['medical', 'Arztbrief\nPatient: Max Muster, geb. 03.04.1980\nDiagnose: Asthma bronchiale'],
  ['medical', 'تقرير طبي\nاسم المريض: أحمد علي\nتاريخ الميلاد: 03/04/1980\nالتشخيص: ربو'],
  ['tax-id', '給与所得の源泉徴収票 令和5年分\n支払金額 5,400,000円\n源泉徴収税額 120,000円'],
  ['', 'Come leggere un estratto conto\nOgni mese la banca manda la lista dei movimenti.'],
  ['', 'Rezept für Apfelkuchen\n200 g Mehl\n3 Eier'],
])('"%s" is found in %s', (label, text) => {
  // Joining turns no labels into '', which is what the near misses expect. A second label would
  // add a comma and another word, so a text that is found under two labels fails as well.
  expect(detectSensitive({ fileName: 'scan.pdf' }, text).join()).toBe(label);
});
