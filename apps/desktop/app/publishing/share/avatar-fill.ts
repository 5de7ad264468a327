// The ground of a mark that stands for somebody without a picture: the same seed always has the same one.
const FILLS = [
  'linear-gradient(135deg, #0c716b, #2f9c8f)',
  'linear-gradient(135deg, #3f5f9e, #6b8fd0)',
  'linear-gradient(135deg, #8a4f7d, #b97aa9)',
  'linear-gradient(135deg, #94602c, #bf8a4e)',
  'linear-gradient(135deg, #54713a, #7f9f5f)',
];

export function avatarFill(seed: string): string {
  let hash = 0;
  for (let place = 0; place < seed.length; place++) hash = (hash * 31 + seed.charCodeAt(place)) >>> 0;
  return FILLS[hash % FILLS.length]!;
}
