/** The signed-in account, as the service describes it. One account serves both modes. */
export interface SessionUser {
  id: string;
  role: 'CLIENT' | 'DRIVER';
  status: string;
  capabilities?: { driver?: boolean; passenger?: boolean };
  driverApplication?: { approved?: boolean; status?: string };
  name?: string;
  email?: string;
  phone?: string;
  city?: string;
  avatarUrl?: string | null;
  clientProfile?: { avatarUrl?: string | null; city?: string };
}
