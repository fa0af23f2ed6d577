/** Inserts text after the first occurrence of a line in a source file. */
module.exports = function insertAfter(contents, line, text) {
  const place = contents.indexOf(line);
  if (place < 0) throw new Error(`The Android project has no "${line.trim()}" any more`);
  const end = place + line.length;
  return contents.slice(0, end) + text + contents.slice(end);
};
