/*
 * Checks how the language of a text is told, how tags become codes, and how codes become English
 * names. The texts cover the ways to an answer: a script alone, letters that only one language of
 * a script has, Vietnamese letters, and small words. The last two rows of the first table must get
 * no answer.
 */
import { expect, test } from 'vitest';
import { detectTextLanguage, languageName, normalizeLocale } from './text-language.ts';

test.each([
  ['これは短い文です。漢字もある。', 'ja'],
  ['这是一个关于春天的短文', 'zh'],
  ['Это короткий текст о весне', 'ru'],
  ['Các bạn ơi', 'vi'],
  ['The harbour is quiet in the morning, and the boats that came in at night are still asleep.', 'en'],
  ['Der Hafen ist am Morgen still, und die Boote schlafen noch, weil sie in der Nacht gekommen sind.', 'de'],
  ['Il porto è tranquillo la mattina e le barche che sono arrivate di notte dormono ancora con la luna.', 'it'],
  ['Мы говорим по-русски, а дети ещё и по-английски', 'ru'],
  ['Ціни на квитки та їжу для гостей', 'uk'],
  ['Цените на билетите са същите както преди', 'bg'],
  ['我們的會議時間與地點', 'zh-tw'],
  ['我哋聽日喺學校見面，記得帶水嚟', 'yue'],
  ['उद्या आपण शाळेत भेटणार आहोत, आणि सगळे येणार आहेत', 'mr'],
  ['कल हम स्कूल में मिलेंगे, और सब आएँगे', 'hi'],
  ['రేపు మనం బడిలో కలుద్దాం', 'te'],
  [
    'Tutakutana kesho shuleni kwa ajili ya sherehe ya watoto, na kila mtu alete maji au chakula cha pamoja.',
    'sw',
  ],
  ['قیمت بلیت و گزارش سفر ما', 'fa'],
  ['یہ ہماری میٹنگ کا پروگرام ہے', 'ur'],
  ['موعد الاجتماع القادم في المكتب', 'ar'],
  [
    'Pozvánka na letní slavnost, která se koná v sobotu odpoledne u přístavu, a pokud bude pršet, tak ve škole.',
    'cs',
  ],
  [
    'Vabilo na poletno zabavo, ki bo v soboto popoldne ob morju, in če bo deževalo, v šoli ali pa v dvorani.',
    'sl',
  ],
  ['Kviečiame į vasaros šventę, kuri vyks šeštadienį prie jūros, o jei lis, tai mokykloje ir jos kieme.', 'lt'],
  ['Ielūgums uz vasaras svētkiem, kas notiks sestdien pie jūras, bet ja līs, tad skolā un tās pagalmā.', 'lv'],
  [
    'Meghívó a nyári ünnepségre, amely szombaton lesz a kikötőben, és ha esik az eső, akkor az iskolában.',
    'hu',
  ],
  [
    'Vi mødes ved havnen efter frokost, og hvis det regner, er der noget varmt at drikke ovenpå for dem, der fryser.',
    'da',
  ],
  ['Two words', undefined],
  [
    'Lorem ipsum dolor sit amet consectetur adipiscing elit sed eiusmod tempor incididunt labore dolore',
    undefined,
  ],
])('%s', (text, code) => {
  // "Các bạn ơi" is shorter than the least length of 24, yet it is told by ạ and ơ, which are
  // counted before the length is looked at. The Latin filler has 14 words, enough to be rated, but
  // none of them is in a list.
  expect(detectTextLanguage(text)).toBe(code);
});

test.each([
  ['zh-HK', 'zh'],
  ['zh-Hant', 'zh-tw'],
  ['nn-NO', 'nb'],
  ['yue-Hant', 'yue'],
  ['pt-BR', 'pt'],
  [' ', ''],
  [null, ''],
])('the tag %s', (tag, code) => {
  // "zh-HK" keeps only its leading letters, while "zh-Hant" and "nn-NO" are mapped to codes of
  // their own.
  expect(normalizeLocale(tag)).toBe(code);
});

test('languages have names', () => {
  // The first name comes from `Intl`, the second from the function's own table. "?" is no valid
  // tag, so it comes back as it is.
  expect([languageName('de'), languageName('zh-tw'), languageName('?')]).toEqual([
    'German',
    'Traditional Chinese',
    '?',
  ]);
});
