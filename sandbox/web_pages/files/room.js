import './bridge.js';

const id = new URLSearchParams(location.search).get('id');
if (id) document.querySelector('.button').href = `live://room?id=${encodeURIComponent(id)}`;
document.querySelector('.note').hidden = parent !== window; // in the application the button works
