import { closeUnterminatedFence } from './fences';
import {
  inlineMarkdownImageSrc,
  linkLabel,
  linkTarget,
  markdownLinkDisplayParts,
  markdownLinkNeedsPrompt,
  markdownMentionId,
  markdownPageId,
  markRemoteImageLoaded,
  remoteImageRenders,
  remoteMarkdownImage,
  sanitizeMarkdownUrl,
} from './linkRules';
import { hostSite, registeredSite, registrableDomain, sitesInText, urlSite } from './linkSites';

test.each([
  ['HTTPS://a.example ', 'HTTPS://a.example'],
  ['mailto:ada@a.example', 'mailto:ada@a.example'],
  ['tel:+49', 'tel:+49'],
  ['javascript:alert(1)', null],
  ['data:text/html,x', null],
  ['ftp://a.example', null],
  ['wemblet://account', null],
  ['//a.example', null],
  ['/account', null],
  ['a.example', null],
])('sanitizes %j to %j', (address, link) => {
  expect(sanitizeMarkdownUrl(address)).toBe(link);
});

const OWN = 'https://app.wemblix.example/base';

// What a tap does: nothing, open the address, or ask for confirmation.
test.each([
  ['https://app.wemblix.example/files/1', 'opens', 'https://app.wemblix.example/files/1'],
  ['mailto:ada@a.example', 'opens', 'mailto:ada@a.example'],
  ['https://docs.trusted.example/x', 'opens', 'https://docs.trusted.example/x'],
  ['https://evil.example/x', 'asks', 'https://evil.example/x'],
  // Resolved against our own server, these would be paths of it.
  ['https:evil.example/x', 'asks', 'https://evil.example/x'],
  ['https:/evil.example', 'asks', 'https://evil.example/'],
  ['https:\\evil.example', 'asks', 'https://evil.example/'],
  ['https://app.wemblix.example@evil.example', 'asks', 'https://app.wemblix.example@evil.example/'],
  ['https://app.wemblix.example:8443/', 'asks', 'https://app.wemblix.example:8443/'],
  ['http://app.wemblix.example/', 'asks', 'http://app.wemblix.example/'],
  ['https://', 'ignores', null],
  ['/\\evil.example', 'ignores', null],
])('%s: %s', (address, outcome, target) => {
  expect(linkTarget(address)).toBe(target);
  if (target)
    expect(markdownLinkNeedsPrompt(target, OWN, ['trusted.example'])).toBe(outcome === 'asks');
});

test('web links to other servers need confirmation, and all do while our own is unknown', () => {
  expect(markdownLinkNeedsPrompt('https://app.wemblix.example')).toBe(true);
  expect(markdownLinkNeedsPrompt('https://app.wemblix.example', 'not an address')).toBe(true);
  expect(markdownLinkNeedsPrompt('/files', OWN)).toBe(false);
  expect(markdownLinkNeedsPrompt('//evil.example', OWN)).toBe(true);
  expect(markdownLinkNeedsPrompt('/\\evil.example', OWN)).toBe(true);
});

test.each([
  ['https://Docs.Shop.example.co.uk./x', 'example.co.uk'],
  ['https://ada.github.io', 'ada.github.io'],
  ['https://192.168.0.7:8080', '192.168.0.7'],
  ['http://[::1]:80', '[::1]'],
  ['http://printer', 'printer'],
  ['https://www.bücher.example', 'xn--bcher-kva.example'],
  ['mailto:ada@a.example', null],
])('%s belongs to the site %s', (address, site) => {
  expect(urlSite(address)).toBe(site);
});

// Parts that a bot can choose freely could leak a secret to the owner of the site.
test.each([
  ['https://the-code-is-482913.evil.example:48291/x?y', 'https://evil.example'],
  ['http://[2001:db8::48:2913]/', null],
  ['http://482913/', null],
])('the icon of %s is that of %s', (address, site) => {
  expect(registeredSite(address)).toBe(site);
});

test('finds the sites that a text mentions', () => {
  expect(registrableDomain('www.ada.github.io')).toBe('github.io');
  expect([registrableDomain('printer'), hostSite('printer')]).toEqual([null, 'printer']);
  const text =
    'See (https://www.shop.example.com/a?b=c.d), mail "ada.l"@post.org or me@home.net, try www.bahn.de. Not notes.md2 or v1.2.';
  expect([...sitesInText(text)].sort()).toEqual(['bahn.de', 'example.com']);
});

test.each([
  ['https://www.a.example/docs/', 'https://www.a.example/docs/', 'a.example/docs'],
  ['a.example/docs?x=1', 'https://a.example/docs?x=1', 'a.example/docs'],
  ['our docs', 'https://a.example/docs', 'our docs'],
  ['https://a.example/ä b', 'https://a.example/%C3%A4%20b', 'a.example/ä b'],
  ['https://a.example/%E2%80%AEx', 'https://a.example/%E2%80%AEx', 'a.example/x'],
  [
    `https://a.example/${'b'.repeat(29)}😀c`,
    `https://a.example/${'b'.repeat(29)}😀c`,
    `a.example/${'b'.repeat(29)}…`,
  ],
  ['mailto:a@b.example', 'mailto:a@b.example', 'mailto:a@b.example'],
])('a link %j to %s is shown as %j', (label, address, shown) => {
  expect(linkLabel(label, address)).toBe(shown);
});

test('long runs of one character in an address take linear time', () => {
  const start = performance.now();
  const address = `https://a.example/${'/'.repeat(200_000)}x`;
  expect(linkLabel(address, address)).toMatch(/^a\.example\/{30,}…$/);
  const text = `https://a.example/${')'.repeat(200_000)}x ${'a@['.repeat(50_000)} b.com`;
  expect([...sitesInText(text)]).toEqual(['a.example', 'b.com']);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('splits an address around its host', () => {
  expect(markdownLinkDisplayParts('https://ada:key@a.example:81/x?y')).toEqual({
    before: 'https://ada:key@',
    host: 'a.example:81',
    after: '/x?y',
  });
});

test('remote images load only if allowed', () => {
  const image = remoteMarkdownImage(' https://pics.example/cat.png');
  expect(image).toEqual({ href: 'https://pics.example/cat.png', host: 'pics.example' });
  const renders = (loadsByItself: boolean, isInRefusedLink = false) =>
    remoteImageRenders(image!.href, loadsByItself, isInRefusedLink);
  expect([renders(false), renders(true), renders(true, true)]).toEqual([false, true, false]);
  markRemoteImageLoaded(image!.href);
  expect([renders(false), renders(false, true)]).toEqual([true, false]);
  expect(remoteMarkdownImage('mailto:a@b.example')).toBeNull();

  const start = 'data:image/png;base64,';
  const inline = start + 'A'.repeat(1_048_576 - start.length);
  expect(inlineMarkdownImageSrc(inline)).toBe(inline);
  expect(inlineMarkdownImageSrc(`${inline}A`)).toBeNull();
  expect(inlineMarkdownImageSrc('data:image/svg+xml;base64,AA==')).toBeNull();
});

test('parses links to pages and mentions', () => {
  expect(markdownPageId(`page:${'a'.repeat(64)}`)).toBe('a'.repeat(64));
  for (const address of [`page:${'a'.repeat(65)}`, 'page:', 'page:a b', 'page:a.b', 'page:a\n'])
    expect(markdownPageId(address)).toBeNull();
  expect(markdownMentionId('wemblet-mention:a%2Fb')).toBe('a/b');
  expect(markdownMentionId('wemblet-mention:%')).toBeNull();
});

test.each([
  ['```js\nx', '```js\nx\n```'],
  ['````\n```\nx', '````\n```\nx\n````'],
  ['~~~\n```', '~~~\n```\n~~~'],
  ['```\nx\n```', '```\nx\n```'],
])('closes %j', (text, closed) => {
  expect(closeUnterminatedFence(text)).toBe(closed);
});
