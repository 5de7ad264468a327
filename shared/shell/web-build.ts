// Which build of the web app something is, by the name of its entry script: "/assets/index-DraSkRRz.js". Page and service read it
// alike, each from what it has.
const ENTRY = /\/assets\/index-([\w-]{6,})\.js\b/;

/** `text` is a script's address, or the page that names it. */
export function webBuildIn(text: string): string | null {
  return ENTRY.exec(text)?.[1] ?? null;
}
