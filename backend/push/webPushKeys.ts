import { createECDH, createPrivateKey } from 'node:crypto';
import type { KeyObject } from 'node:crypto';

/**
 * The key pair by which browsers recognise this service. A new one would end every subscription.
 */
export interface WebPushKeys {
  /** Base64url of 65 bytes: the uncompressed point. */
  publicKey: string;
  /** Hexadecimal. */
  privateKey: string;
}

export function newWebPushKeys(): WebPushKeys {
  const pair = createECDH('prime256v1');
  return {
    publicKey: pair.generateKeys('base64url'),
    // The number may begin with zeros, which `getPrivateKey` leaves out.
    privateKey: pair.getPrivateKey('hex').padStart(64, '0'),
  };
}

export function signingKey({ publicKey, privateKey }: WebPushKeys): KeyObject {
  const point = Buffer.from(publicKey, 'base64url');
  return createPrivateKey({
    format: 'jwk',
    key: {
      kty: 'EC',
      crv: 'P-256',
      x: point.subarray(1, 33).toString('base64url'),
      y: point.subarray(33).toString('base64url'),
      d: Buffer.from(privateKey, 'hex').toString('base64url'),
    },
  });
}
