/*
 * Takes short tables as bytes in older encodings and checks that the encoding is recognised and
 * the text comes back exactly. The same bytes then go through the CSV index, which reads them in
 * ranges, and the rows must match the lines of the decoded text. The first two tables hold the
 * same text, so only the bytes can tell their encodings apart.
 */
import { expect, test } from 'vitest';
import { buildCsvIndex, byteRows, readCsvRows } from '../sheets/import/csv-index.ts';
import { decodedText, encodingOf } from './text-encoding.ts';

// Names and places, as tables have them: few words, and hardly any of the letters that sentences are made of.
test.each([
  [
    'windows-1251',
    'c3eef0eee43bd1f3ecece00acceef1eae2e03b350acae0e7e0edfc3b370a',
    'Город;Сумма\nМосква;5\nКазань;7\n',
  ],
  [
    'koi8-r',
    'e7cfd2cfc43bf3d5cdcdc10aedcfd3cbd7c13b350aebc1dac1ced83b370a',
    'Город;Сумма\nМосква;5\nКазань;7\n',
  ],
  [
    'shift_jis',
    '937393b9957b8ca72c906c8cfb0a938c8b9e93732c350a955c8ea6835c837483672c370a',
    '都道府県,人口\n東京都,5\n表示ソフト,7\n',
  ],
  [
    'euc-jp',
    'a5c7a1bca5bf2cbfcdb8fd0ac5ecb5fec5d42c350ac2e7bae5a4cea4dea4c12c370a',
    'データ,人口\n東京都,5\n大阪のまち,7\n',
  ],
  [
    'gb18030',
    'b3c7cad02cc8cbbfda2cb5d8c7f80ab1b1bea92c352cbbaab1b10ac9cfbaa32c372cbbaab6ab0ab9e3d6dd2c332cbbaac4cf0a',
    '城市,人口,地区\n北京,5,华北\n上海,7,华东\n广州,3,华南\n',
  ],
  [
    'big5',
    'abb0a5ab2ca448a4662ca661b0cf0abb4fa55fa5ab2c352ca55fb3a10ab0aab6afa5ab2c372cab6eb3a10a',
    '城市,人口,地區\n臺北市,5,北部\n高雄市,7,南部\n',
  ],
  [
    'euc-kr',
    'b5b5bdc32cc0ceb1b82cc1f6bfaa0abcadbfef2c352cbcf6b5b5b1c70abacebbea2c372cb3b2bace0a',
    '도시,인구,지역\n서울,5,수도권\n부산,7,남부\n',
  ],
  [
    'windows-1252',
    '4772f6df653b50726569730ac4d6dc3b35a0800a66fc7220aba07a776569a0bb3b37a096a038a0800a',
    'Größe;Preis\nÄÖÜ;5\xa0€\nfür «\xa0zwei\xa0»;7\xa0–\xa08\xa0€\n',
  ],
])('a table in %s is read as it was written, also row by row', async (encoding, hex, text) => {
  const bytes = Buffer.from(hex, 'hex');
  expect(encodingOf(bytes)).toBe(encoding);
  expect(decodedText(bytes)).toBe(text);

  // The reader is asked for ranges whose end is included, while `subarray` leaves its end out,
  // hence the one added.
  const file = await byteRows(bytes.length, async (start, end) => bytes.subarray(start, end + 1));
  const index = await buildCsvIndex(file.size, file.read);
  const rows = [index.header, ...(await readCsvRows(index, 0, 10, file.read))];
  // Without the trim, the final line break would give an empty last line that has no row to match.
  // Splitting at the delimiter is enough because no cell here is quoted or contains one.
  const lines = text.trim().split('\n');
  expect(rows).toEqual(lines.map((line) => line.split(index.delimiter)));
});
