/** An invitation for another device, shown as a QR code and as a code to type. */
export interface HostPairingSession {
  qrPayload: string;
  setupCode: string;
  expiresAt: string;
}

export interface HostPairing {
  id: string;
  status: string;
  /** Missing until a device has claimed the pairing. */
  clientDeviceId?: string | null;
  clientLabel?: string | null;
  clientPlatform?: string | null;
}
