export { FavoriteDriversScreen as default } from '@/passenger/profile/drivers/FavoriteDrivers';
