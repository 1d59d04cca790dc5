import { randomBytes } from 'node:crypto';

const keyText = () => randomBytes(8).toString('hex');

/** Creates the keys of a run. The application reads them from the deployment file. */
export function makeSigningKeys() {
  return {
    signing: { keyArray: randomBytes(48).toString('base64'), signText: keyText(), version: 'v1.0' },
    envelope: { hmacKey: randomBytes(11).toString('hex'), cipherText: keyText() },
    resolver: {
      keyArray: randomBytes(48).toString('base64'),
      signText: keyText(),
      encryptionText: keyText(),
      storeKey: randomBytes(16).toString('base64'),
      storeVector: randomBytes(16).toString('base64'),
    },
  };
}

export type SigningKeys = ReturnType<typeof makeSigningKeys>;
