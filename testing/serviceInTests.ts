import type { Service, ServiceOptions } from '@/backend/service';
import { resetPhone } from '@/device/simulated/phone';

import { startLocalService } from './localService';

/** The real local service for all tests of a file. Each starts with sample data and a new phone. */
export function serviceInTests(options?: ServiceOptions): Service {
  const service = {} as Service;
  beforeAll(async () => {
    Object.assign(service, await startLocalService(options));
  });
  afterAll(() => service.stop());
  beforeEach(() => {
    resetPhone();
    service.reset();
    service.faults.clear();
  });
  return service;
}
