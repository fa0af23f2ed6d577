const HEX = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
const VALUE = String.raw`\s*(\d*\.?\d+%?)\s*`;
const WITH_BLANKS = new RegExp(`^rgba?\\(${VALUE}\\s${VALUE}\\s${VALUE}(?:/${VALUE})?\\)$`, 'i');
const WITH_COMMAS = new RegExp(`^rgba?\\(${VALUE},${VALUE},${VALUE}(?:,${VALUE})?\\)$`, 'i');

function colorChannels(color: string): number[] | undefined {
  const text = color.trim();
  if (HEX.test(text)) {
    const digits = text.length < 7 ? text.replace(/[^#]/g, '$&$&') : text;
    return [1, 3, 5].map((index) => Number.parseInt(digits.slice(index, index + 2), 16));
  }
  const values = WITH_BLANKS.exec(text) ?? WITH_COMMAS.exec(text);
  return values?.slice(1, 4).map((value) => {
    const number = Number.parseFloat(value);
    return Math.round(value.endsWith('%') ? (number * 255) / 100 : number);
  });
}

const rgba = (channels: number[], alpha: number) => `rgba(${[...channels, alpha].join(', ')})`;

/** Replaces the alpha of a color. Returns it unchanged if it can't be parsed. */
export function translucentColor(color: string, alpha: number): string {
  const channels = colorChannels(color);
  return channels ? rgba(channels, alpha) : color;
}

/** For fade-outs. Plain `transparent` is black, so a gradient to it would turn gray. */
export function transparentColor(color: string): string {
  const channels = colorChannels(color);
  return channels ? rgba(channels, 0) : 'transparent';
}
