import * as address from './networkAddress';

const questions = {
  loopbackAddress: address.isLoopbackAddress,
  loopbackIp: address.isLocalhostOrLoopbackIp,
  loopbackHost: address.isLoopbackHost,
  linkLocal: address.isLinkLocalAddress,
  metadata: address.isCloudMetadataHost,
  internal: address.isInternalHostname,
  privateHost: address.isPrivateNetworkHost,
  nonPublic: address.isNonPublicAddress,
};
const LOOPBACK = 'loopbackAddress loopbackIp loopbackHost privateHost nonPublic';

test.each([
  ['127.0.0.1', LOOPBACK],
  ['127.255.0.9', LOOPBACK],
  ['[::1]', LOOPBACK],
  ['0:0:0:0:0:0:0:1', LOOPBACK],
  ['::ffff:127.0.0.1', 'loopbackAddress nonPublic'],
  ['LOCALHOST', 'loopbackIp loopbackHost internal privateHost nonPublic'],
  ['localhost.', 'internal nonPublic'],
  ['a.localhost', 'loopbackHost internal privateHost nonPublic'],
  ['mylocalhost', 'nonPublic'],

  ['10.1.2.3', 'privateHost nonPublic'],
  ['172.15.255.255', ''],
  ['172.16.0.0', 'privateHost nonPublic'],
  ['172.31.255.255', 'privateHost nonPublic'],
  ['172.32.0.0', ''],
  ['100.127.255.255', 'privateHost nonPublic'],
  ['100.128.0.0', ''],
  ['[fd12::1]', 'privateHost nonPublic'],
  ['::ffff:192.168.0.1', 'nonPublic'],
  ['2002:c0a8:101::1', 'nonPublic'],
  ['box.local', 'internal privateHost nonPublic'],
  ['box.local.', 'internal nonPublic'],
  ['10.0.0.1.evil.example', 'nonPublic'],

  ['169.254.169.254', 'linkLocal metadata nonPublic'],
  ['169.254.169.254.', 'metadata nonPublic'],
  ['169.254.1.1', 'linkLocal nonPublic'],
  ['64:ff9b::a9fe:a9fe', 'linkLocal metadata nonPublic'],
  ['::ffff:169.254.170.2', 'linkLocal metadata nonPublic'],
  ['100.100.100.200', 'metadata nonPublic'],
  ['FD00:EC2::254', 'metadata nonPublic'],
  ['metadata.google.internal.', 'metadata internal nonPublic'],

  ['fe80::1%eth0', 'linkLocal nonPublic'],
  ['fec0::1', 'nonPublic'],
  ['ff02::1', 'nonPublic'],
  ['::', 'nonPublic'],
  ['0.0.0.0', 'nonPublic'],
  ['255.255.255.255', 'nonPublic'],
  ['198.19.255.255', 'nonPublic'],
  ['64:ff9b:1::8.8.8.8', 'nonPublic'],
  ['2001:1ff::1', 'nonPublic'],
  ['2001:200::1', ''],
  ['2001:db8::1', ''],
  ['64:ff9b::8.8.8.8', ''],
  ['8.8.8.8', ''],
  ['192.0.2.1', ''],
])('%s is %s', (host, expected) => {
  const answers = Object.entries(questions).filter(([, ask]) => ask(host));
  expect(answers.map(([question]) => question).join(' ')).toBe(expected);
});

test.each([
  ['1.2.3.4', 4],
  ['1:2:3:4:5:6:1.2.3.4', 6],
  ['1:2:3:4:5:6:7::', 6],
  ['127.1', 0],
  ['127.000.0.1', 0],
  ['0x7f.0.0.1', 0],
  ['1.2.3.256', 0],
  ['1.2.3.4.', 0],
  ['1.2.3.4\n', 0],
  ['fe80::1%', 0],
  ['fe80::1%a/b', 0],
  ['1::2::3', 0],
  [':1:2:3:4:5:6:7', 0],
  ['1:2:3:4:5:6:7:8:9', 0],
  ['1:2:3:4::5:6:7:8', 0],
  ['1.2.3.4::', 0],
  ['::1.2.3', 0],
  ['::12345', 0],
])('%s is an address of version %s', (host, version) => {
  expect(address.ipVersion(host)).toBe(version);
});

test.each([
  ['http://localhost:8080/path?q=1', 'http://localhost:8080'],
  ['http://[::1]/', 'http://[::1]'],
  ['https://user@10.0.0.1:443/x', 'https://10.0.0.1'],
  ['http://192.168.1.2/', null],
  ['http://localhost.evil.example/', null],
  ['ftp://localhost/', null],
  ['localhost', null],
  ['', null],
  [undefined, null],
])('the secure origin of %s', (url, origin) => {
  expect(address.secureHttpOrigin(url)).toBe(origin);
});
