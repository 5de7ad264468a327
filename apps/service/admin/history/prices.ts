/** US dollars for a million tokens, as they come in and go out. */
const PRICES: Record<string, readonly [number, number]> = {
  local: [0, 0],
  anthropic: [3, 15],
  openai: [2.5, 10],
  google: [1.25, 5],
  elevenlabs: [30, 0],
};

/** What a vendor bills for a call, in US dollars. */
export function costUsdOf(vendor: string, tokensIn: number, tokensOut: number): number {
  const [priceIn, priceOut] = PRICES[vendor]!;
  return (tokensIn * priceIn + tokensOut * priceOut) / 1e6;
}
