// Which demo was on: the sign-up page goes on with it when another step has stood there in between.

let remembered = 0;

/** Always one of `count`. */
export function nextDemo(index: number, count: number): number {
  return within(index + 1, count);
}

export function rememberedDemo(count: number): number {
  return within(remembered, count);
}

export function rememberDemo(index: number): void {
  remembered = index;
}

function within(index: number, count: number): number {
  return count > 0 ? ((index % count) + count) % count : 0;
}
