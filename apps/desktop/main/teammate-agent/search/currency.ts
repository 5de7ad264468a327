// The currency in which an amount was written. 500,000 đồng are less than 500 dollars.

const CURRENCIES: readonly (readonly [string, RegExp])[] = [
  ['usd', /\$|(?<!\p{L})(?:usd|dollars?|bucks?)(?!\p{L})/iu],
  ['eur', /€|(?<!\p{L})(?:eur|euros?)(?!\p{L})/iu],
  ['gbp', /£|(?<!\p{L})(?:gbp|pounds?|quid)(?!\p{L})/iu],
  ['vnd', /₫|(?<!\p{L})(?:vnd|vnđ|đồng|đ|nghìn|ngàn|triệu|tr)(?!\p{L})/iu],
  ['yen', /[¥円]|(?<!\p{L})(?:jpy|yen|cny|rmb)(?!\p{L})/iu],
];

export function currencyOf(text: string): string | undefined {
  return CURRENCIES.find(([, signs]) => signs.test(text))?.[0];
}
