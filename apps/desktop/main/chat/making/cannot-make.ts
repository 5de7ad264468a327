// Tells a model that something can't be made, so that it makes nothing else instead.

export function cannotMake(
  medium: string,
  prompts?: { build(name: string, vars: Record<string, string>): string },
): string {
  try {
    const text = prompts?.build('chat/cannot-make', { medium }).trim();
    if (text) return text;
  } catch {
    // The plain words do as well.
  }
  return `Not made: Lumivex cannot make ${medium} yet, and no tool here can. Do not make something else in its place.`;
}
