/*
 * Checks that addresses are written and read back alike: workspace places, items, deck slides, the
 * create flow, onboarding and older fragments. The code under test works on the globals `location`
 * and `history`, which are stubbed here. A replaced address is recorded in `written` and also
 * becomes the new `location`, so calls in one test build on each other. A test that reads
 * `location` has to call `goTo` first.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { mintCreateSessionId, writeCreateFlowStep } from './create-session-address.ts';
import { migrateLegacyFragmentToQuery } from './legacy-address.ts';
import { parseOnboarding } from './onboarding-address.ts';
import { readDeckSlideParam, stripResponsesViewFromUrl, writeDeckSlideParam } from './page-address.ts';
import { itemAddress, itemOfAddress, wsDrivePath, wsMainPagePath } from './workspace-address.ts';
import { classifyWorkspaceView, resolveWsSurface } from './workspace-view.ts';

let written: string[];

beforeEach(() => {
  written = [];
  // There is no `pushState` here, so only changes that replace the current entry can be followed.
  vi.stubGlobal('history', {
    state: null,
    replaceState: (_state: unknown, _title: string, address: string) => {
      written.push(address);
      goTo(address);
    },
  });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The base host only lets `URL` split a relative address; the stub has no `href` or `hostname`.
 */
function goTo(address: string): void {
  const { pathname, search, hash } = new URL(address, 'http://app.test');
  vi.stubGlobal('location', { pathname, search, hash });
}

describe('a workspace address', () => {
  it.each([
    ['/app/acme', '', { hub: false, createOverlay: false, drive: 'files' }],
    ['/app/acme/', '?view=mainpage', { hub: true, createOverlay: false }],
    ['/app/acme/', '?view=create', { hub: true, createOverlay: true }],
    ['/app/acme/', '?onboarding=upload', { hub: false, createOverlay: false }],
    ['/app/acme/', '?view=files&onboarding=templates', { hub: false, createOverlay: false, drive: 'files' }],
    ['/app/acme/notes/plan.html', '?view=files', null],
    ['/app/', '', null],
    ['/feed', '', null],
  ])('%s%s', (path, query, surface) => {
    // `toEqual` passes over undefined keys, so a row without `drive` also fits a surface where it
    // is undefined.
    expect(resolveWsSurface(path, query)).toEqual(surface);
  });

  it('is read back as the place that it was written for', () => {
    const workspace = { slug: 'café & co', name: 'Café' };
    const read = (address: string) => {
      const url = new URL(address, 'http://app.test');
      return { view: classifyWorkspaceView(url.pathname, url.search), at: url.searchParams.get('at') };
    };
    expect(read(wsMainPagePath(workspace)).view).toMatchObject({ kind: 'mainpage', explicitMainpage: true });
    // The path starts with the workspace's slug, and `at` comes back without it. The "%" and "+"
    // must be escaped on writing, since a bare "+" in a query is read as a space.
    expect(read(wsDrivePath(workspace, 'files', 'café & co/50% off/a+b'))).toMatchObject({
      view: { kind: 'drive', drive: 'files' },
      at: '50% off/a+b',
    });
  });

  // Names with "?", "#", "%" or "&" must survive the path, and a folder or item that is itself
  // called "preview" must not be taken for a request to preview.
  it.each([
    '~local/plan.html',
    '~local/Notes & more/50% off?.html',
    '~local/a#b/ü.html',
    '~local/preview',
    '~local/Work/preview/preview/b.html',
  ])('of an item leads back to %s', (path) => {
    const { pathname } = new URL(itemAddress({ slug: '~local', name: '' }, path), 'http://app.test');
    const below = path.slice('~local/'.length);
    expect(itemOfAddress(pathname)).toEqual({ wsToken: '~local', below, isPreview: false });
  });

  it('can ask for the preview of an item', () => {
    // Directly after the workspace, "preview" is the mark and is left out of `below`.
    expect(itemOfAddress('/app/a/preview/b.html')).toMatchObject({ below: 'b.html', isPreview: true });
  });

  it('keeps a name that only looks encoded', () => {
    // "%of" is no valid escape, and strict decoding would throw on it; the name has to come back
    // as it stands.
    expect(itemOfAddress('/app/~local/50%off.html')?.below).toBe('50%off.html');
  });
});

describe('what the address says beside the path', () => {
  // The address counts slides from 1 and the reader answers an index from 0, so "0" is no slide.
  it.each([
    ['3', 2],
    ['0', null],
    ['-1', null],
    ['x', null],
  ])('slide %s is slide %s of the deck', (slide, index) => {
    goTo(`/app/a/b.html?slide=${slide}`);
    expect(readDeckSlideParam()).toBe(index);
  });

  it('writes only what changes', () => {
    goTo('/app/a/b.html?slide=3&responses=1&response=r#share');
    // The writer takes the number as the address has it, not the reader's index: 3 matches
    // `slide=3` and nothing is written. With 0 the parameter goes.
    writeDeckSlideParam(3);
    expect(written).toEqual([]);
    writeDeckSlideParam(0);
    stripResponsesViewFromUrl();
    expect(location).toMatchObject({ search: '', hash: '#share' });
  });

  it('keeps the create session when only its step ends', () => {
    goTo('/app/a/');
    writeCreateFlowStep('planning', 'ab12');
    // Null removes `step` alone; "cs=ab12" from the call before stays.
    writeCreateFlowStep(null);
    expect(location.search).toBe('?cs=ab12');
    // Eight hex digits come from a UUID's start or from four random bytes; the fallback built on
    // the time is in base 36 and needn't fit this pattern.
    expect(mintCreateSessionId()).toMatch(/^[0-9a-f]{8}$/);
  });

  // A leading "[" decides for JSON, so "[a" gives null and isn't split at commas. In a comma list,
  // blank entries are dropped.
  it.each([
    ['["a","b"]', ['a', 'b']],
    ['a, ,b', ['a', 'b']],
    ['[a', null],
  ])('template ids %s', (text, ids) => {
    goTo(`/app?onboarding=templates&category=x&template_ids=${encodeURIComponent(text)}`);
    expect(parseOnboarding()).toEqual({ mode: 'templates', site: null, category: 'x', templateIds: ids });
  });

  // A fragment goes away only when its parameter is written. In the third row `settings` is
  // already there, so nothing changes and the fragment stays, as it does for the unknown "#share".
  // Without a section, the first one is used.
  it.each([
    ['/app#settings/Profile', '/app?settings=profile'],
    ['/app#settings', '/app?settings=profile'],
    ['/app?settings=profile#settings', '/app?settings=profile#settings'],
    ['/app#workspace-settings', '/app?wsSettings=general'],
    ['/app#planning', '/app?step=planning'],
    ['/app#share', '/app#share'],
  ])('the older address %s becomes %s', (from, to) => {
    goTo(from);
    migrateLegacyFragmentToQuery();
    expect(location.pathname + location.search + location.hash).toBe(to);
  });
});
