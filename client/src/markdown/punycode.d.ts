declare module 'punycode.js' {
  const punycode: {
    /** A host name with each label that is not ASCII written as "xn--…". */
    toASCII(domain: string): string;
  };
  export default punycode;
}
