// An HTML file out of a mail is uploaded and opened. Its scripts ask in the name of whoever looks at it.
import { beforeAll, expect, test } from 'vitest';
import { testService } from '../test-service.ts';

/**
 * Drives a running test service over HTTP and asks what a page may reach when it is named as the
 * one that asks. The cookie and form key from beforeAll serve all tests; upload brings a page in,
 * and got turns what its scripts would receive into three booleans, compared with LITTLE or ALL.
 * The tests share one workspace and build on files left there by earlier steps, so folders that
 * are renamed must get their old names back.
 */
const service = testService();
let cookie: string;
let key: string;

const SURVEY = 'ada/Survey/form.html';

beforeAll(async () => {
  // The cookies come with the redirect itself; a fetch that followed it would show the headers of
  // the last answer instead.
  const signedIn = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  // Keeps the name and value of each cookie: 'a=1; Path=/' becomes 'a=1'.
  cookie = signedIn.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  const form = { pagePath: SURVEY, formId: 'f', title: 'Survey', fields: [{ name: 'mail' }] };
  // The key has to be known before the first call of page, which writes it into the HTML.
  key = (await ask('POST /form-keys', form)).writeKey;
  await ask(`POST /files/${SURVEY}`, { content: page('Survey') });
  await ask('POST /files/ada/Papers/passport.html', { content: '<p>Passport' });
  await ask('POST /files/ada/Mail/beside.html', { content: '<p>Beside' });
  // Written through the files route and not uploaded, so it counts as the person's own.
  await ask('POST /files/ada/Mail/own.html', { content: page('Own') });
});

/**
 * The route is split at its space, so a path must have its spaces encoded. The status isn't looked
 * at: a refusal shows itself by fields that aren't there.
 */
async function ask(route: string, body?: object) {
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return answer.json();
}

/** Whoever looks at the published survey knows its key. */
const page = (title: string) => `<h1>${title}</h1><p data-key="${key}">`;

async function upload(
  content: string,
  fileName: string,
  together?: string,
  destPath = 'ada/Mail',
): Promise<string> {
  // btoa takes characters of one byte each, so the length of the text is also its size in bytes.
  // Without `together`, JSON leaves the field out.
  const wish = { destPath, fileName, totalSize: content.length, together };
  const { uploadId } = await ask('POST /uploads/init', wish);
  await ask(`POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(content) });
  return (await ask(`POST /uploads/${uploadId}/complete`, {})).filePath;
}

/** What the page's scripts get: names from elsewhere, those beside it, and the answers to the survey. */
async function got(path: string) {
  const asking = `pagePath=${encodeURIComponent(path)}`;
  const finds = async (name: string) =>
    (await ask(`GET /ai/element-create/sources?${asking}&q=${name}`)).items.length > 0;
  // Any total counts as access, even 0.
  const answers = (await ask(`GET /ds/${key}?${asking}`)).total !== undefined;
  return [await finds('passport'), await finds('beside'), answers];
}

const LITTLE = [false, true, false];
const ALL = [true, true, true];

test('an uploaded page finds what lies beside it alone, and so does what it writes there', async () => {
  const invoice = await upload(page('Invoice'), 'invoice.html');
  expect(await got(invoice)).toEqual(LITTLE);
  // The second one says the same as a page that is there already.
  expect(await got(await upload(page('Invoice'), 'invoice.html'))).toEqual(LITTLE);

  for (const [route, name] of [
    ['/files', 'first.html'],
    ['/files/ada/Mail/next.html', 'next.html'],
  ]) {
    const wish = { folderPath: 'ada/Mail', fileName: name, content: page('Next') };
    // pagePath names the invoice as the page that writes, so the new file must be held to the same
    // limits.
    await ask(`POST ${route}?pagePath=${encodeURIComponent(invoice)}`, wish);
    expect(await got(`ada/Mail/${name}`), name).toEqual(LITTLE);
  }

  // Its card takes bookings here from now on.
  const card = '<div data-lumivex-card="booking" data-lumivex-dataset-id="harbour"></div>';
  const booked = await upload(page('Cuts') + card, 'cuts.html');
  // The uploaded text holds no 'ws-ada', so the service has written the file anew; the next check
  // shows that it still counts as uploaded.
  expect((await ask(`GET /files/${booked}`)).content).toContain('ws-ada');
  expect(await got(booked)).toEqual(LITTLE);

  // Whatever is made of it.
  const copy = { sourcePath: invoice, destPath: 'ada/Mail/copy.html' };
  await ask('POST /files/copy-item', copy);
  // Comes in as text and turns into a page only by its new name.
  await ask('POST /items/rename', { path: await upload(page('Text'), 'text.txt'), newName: 'text.html' });
  for (const name of ['copy', 'text']) expect(await got(`ada/Mail/${name}.html`), name).toEqual(LITTLE);

  await ask('POST /items/rename', { path: 'ada/Mail', newName: 'Post' });
  expect(await got('ada/Post/next.html')).toEqual(LITTLE);
  await ask('POST /items/rename', { path: 'ada/Post', newName: 'Mail' });
});

test('the person’s own pages get all as ever, also one that they bring back', async () => {
  expect(await got('ada/Mail/own.html')).toEqual(ALL);
  expect(await got(SURVEY)).toEqual(ALL);
  // A copy has a form of its own, and so another key.
  expect(await got(await upload(page('Own'), 'own.html'))).toEqual([true, true, false]);
});

test('what was uploaded at once stays together when a page of it moves, and leaves its old neighbours behind', async () => {
  const together = 'one';
  const old = await upload('scan', 'scan.png');
  const logo = await upload('logo', 'logo.png', together);
  const bill = await upload('<img src="logo.png">', 'bill.html', together);
  const [boat, trip] = [
    await upload('boat', 'boat.png', together, 'ada/Mail/Trip/img'),
    await upload('<p>Trip</p>', 'trip.html', together, 'ada/Mail/Trip/pages'),
  ];
  // Not part of the batch, but it lies in the folder where the batch put boat.png.
  const later = await upload('sea', 'sea.png', undefined, 'ada/Mail/Trip/img');
  const shown = async (page: string, ...files: string[]) => {
    const moved = await ask('POST /items/move', { sourcePath: page, destinationFolder: 'ada/Papers' });
    const asking = `pagePath=${encodeURIComponent(moved.newPath)}`;
    // Promise.all keeps the order of the files, so each boolean stands where its file does.
    const answers = files.map((file) =>
      fetch(`${service.origin}/api/v1/media/raw/${file}?${asking}`, { headers: { cookie } }),
    );
    return (await Promise.all(answers)).map(({ ok }) => ok);
  };
  expect(await shown(bill, logo, old)).toEqual([true, false]);
  expect(await shown(trip, boat, later, logo, old)).toEqual([true, true, true, false]);
});

test('on the web, an uploaded page shows the pictures beside it, and none from elsewhere', async () => {
  await ask('POST /files/ada/Mail/paint.css', { content: 'h1 { color: red }' });
  await ask('POST /files/ada/Papers/scan.css', { content: 'h1 { color: blue }' });
  // Both files exist. From ada/Mail, the second path leads to ada/Papers, so the one warning is
  // about reach and not about a lost file.
  const styles = ['paint.css', '../Papers/scan.css'].map((path) => `<link rel="stylesheet" href="${path}">`);
  await upload(`<h1>Offer</h1>${styles.join('')}`, 'offer.html');
  const check = 'POST /workspaces/ws-ada/folders/Mail/publish/validate-file';
  const { warnings } = await ask(check, { file: 'offer.html' });
  expect(warnings).toEqual([{ code: 'missingMedia', file: 'offer.html', count: 1 }]);
});
