import { readUpload } from './pictures';

/** The first bytes of small files, as cameras and graphics programs write them. */
const HEADS = {
  'image/png': (width: number, height: number) =>
    `89504e470d0a1a0a0000000d49484452${hex(width, 4)}${hex(height, 4)}0802000000`,
  // A comment and padding bytes come before the segment that contains the size.
  'image/jpeg': (width: number, height: number) =>
    `ffd8fffe0006ffc00000ffffc200110${8}${hex(height, 2)}${hex(width, 2)}03`,
  'image/webp': (width: number, height: number) =>
    `524946460000000057454250565038580a00000000000000${little(width - 1)}${little(height - 1)}`,
};
const hex = (value: number, bytes: number) => value.toString(16).padStart(bytes * 2, '0');
const little = (value: number) => (hex(value, 3).match(/../g) ?? []).reverse().join('');

test.each(Object.entries(HEADS))(
  'a small %s file that contains a huge picture is refused',
  (mimeType, head) => {
    const upload = (width: number, height: number) =>
      readUpload({
        mimeType,
        imageBase64: Buffer.from(head(width, height), 'hex').toString('base64'),
      });
    expect(upload(4096, 720).type).toBe(mimeType);
    expect(() => upload(720, 20_000)).toThrow('demasiado grande');
    expect(() => upload(4097, 720)).toThrow('demasiado grande');
  },
);
