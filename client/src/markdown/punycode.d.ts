declare module 'punycode.js' {
  const punycode: {
    /** Encodes the non-ASCII labels of a host name as "xn--…". */
    toASCII(domain: string): string;
  };
  export default punycode;
}
