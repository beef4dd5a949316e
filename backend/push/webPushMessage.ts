import { createCipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';

const RECORD_BYTES = 4096;
const LAST_RECORD = Buffer.from([2]);

/**
 * Encrypts a message so that only the subscribed browser can read it, not the push relay (RFC
 * 8291).
 */
export function sealMessage(text: string, keys: { p256dh: string; auth: string }): Buffer {
  const browserKey = Buffer.from(keys.p256dh, 'base64url');
  const pair = createECDH('prime256v1');
  const ownKey = pair.generateKeys();
  const salt = randomBytes(16);

  const derive = (secret: Buffer, salting: Buffer, info: Buffer | string, bytes: number) =>
    Buffer.from(hkdfSync('sha256', secret, salting, info, bytes));
  const secret = derive(
    pair.computeSecret(browserKey),
    Buffer.from(keys.auth, 'base64url'),
    Buffer.concat([Buffer.from('WebPush: info\0'), browserKey, ownKey]),
    32,
  );
  const cipher = createCipheriv(
    'aes-128-gcm',
    derive(secret, salt, 'Content-Encoding: aes128gcm\0', 16),
    derive(secret, salt, 'Content-Encoding: nonce\0', 12),
  );
  const header = Buffer.alloc(5);
  header.writeUInt32BE(RECORD_BYTES);
  header.writeUInt8(ownKey.length, 4);
  return Buffer.concat([
    salt,
    header,
    ownKey,
    cipher.update(Buffer.concat([Buffer.from(text), LAST_RECORD])),
    cipher.final(),
    cipher.getAuthTag(),
  ]);
}
