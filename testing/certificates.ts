/*
 * Makes short-lived TLS certificates in memory for tests. Node generates each RSA key, and forge
 * builds and signs the certificate around it. The same function serves both cases: without an
 * issuer the certificate signs itself and becomes the authority, with one it is signed by that
 * authority's key.
 */
import { generateKeyPairSync } from 'node:crypto';
import forge from 'node-forge';

interface TestAuthority {
  /** The authority's own certificate as PEM, for clients that must trust it. */
  readonly certificate: string;
  /** Issues a key and a certificate for a server name. */
  issue(hostName: string): { key: string; cert: string };
}

const DAY_MS = 86_400_000;

/** Creates a certificate authority for one test. */
export function makeCertificateAuthority(): TestAuthority {
  const authority = certify('Test authority', undefined, [{ name: 'basicConstraints', cA: true }]);
  return {
    certificate: authority.cert,
    // Type 2 is a DNS name, so this works for host names; an IP address would need type 7. Clients
    // match the server against this entry.
    issue: (hostName) =>
      certify(hostName, authority, [{ name: 'subjectAltName', altNames: [{ type: 2, value: hostName }] }]),
  };
}

function certify(name: string, issuer: { key: string; cert: string } | undefined, extensions: object[]) {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  const key = privateKey.export({ type: 'pkcs1', format: 'pem' }).toString();
  const ownKey = forge.pki.privateKeyFromPem(key);
  const certificate = forge.pki.createCertificate();
  certificate.publicKey = forge.pki.setRsaPublicKey(ownKey.n, ownKey.e);
  certificate.serialNumber = '01';
  certificate.validity.notBefore = new Date(Date.now() - DAY_MS);
  certificate.validity.notAfter = new Date(Date.now() + DAY_MS);
  const subject = [{ name: 'commonName', value: name }];
  certificate.setSubject(subject);
  // Clients find the authority by name, so this must equal its subject exactly.
  certificate.setIssuer(issuer ? forge.pki.certificateFromPem(issuer.cert).subject.attributes : subject);
  certificate.setExtensions(extensions);
  certificate.sign(issuer ? forge.pki.privateKeyFromPem(issuer.key) : ownKey, forge.md.sha256.create());
  return { key, cert: forge.pki.certificateToPem(certificate) };
}
