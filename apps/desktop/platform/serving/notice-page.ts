// The small pages that the host itself shows in a tab: why an address can't be opened, and what to do.

export function noticePage(
  status: number,
  title: string,
  text: string,
  link?: { href: string; text: string },
): Response {
  // Both parts are escaped here, so the finished paragraph goes into the page below as it stands;
  // escaping it again would show its tags as text.
  const more = link ? `<p><a href="${escaped(link.href)}">${escaped(link.text)}</a></p>` : '';
  return new Response(
    `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<title>${escaped(title)}</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; font: 15px/1.5 system-ui, sans-serif;
    color: light-dark(#26241f, #ece9e2); background: light-dark(#fbfaf7, #1b1a18); }
  main { max-width: 26rem; padding: 24px; text-wrap: balance }
  h1 { margin: 0 0 8px; font-size: 20px; line-height: 1.3 }
  p { margin: 0 0 16px }
  a { color: light-dark(#2f5bd0, #9db8ff) }
</style>
<main><h1>${escaped(title)}</h1><p>${escaped(text)}</p>${more}</main>
`,
    {
      status,
      headers: {
        'content-type': 'text/html; charset=utf-8',
        'cache-control': 'no-store',
        'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'",
      },
    },
  );
}

function escaped(text: string): string {
  // Each match becomes a numeric reference: `<` has code 60 and turns into `&#60;`. A single pass
  // keeps the `&` of a new reference from being escaped again. The single quote isn't in the set,
  // so an attribute that takes such text needs double quotes, as `href` has above.
  return text.replace(/[&<>"]/g, (c) => `&#${c.charCodeAt(0)};`);
}
