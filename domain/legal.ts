export interface LegalDocument {
  type: 'DRIVER_TERMS' | 'PASSENGER_TERMS' | 'PRIVACY_POLICY';
  title: string;
  version: string;
  text: string;
  sha256: string;
}

export interface LegalConsent {
  type: 'DRIVER_TERMS' | 'PASSENGER_TERMS';
  version: string;
  sha256: string;
  accepted: true;
}
